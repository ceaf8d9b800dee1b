import { isEmail } from '../../core/isEmail';
import { type Invitation, type InvitationForm, initialInvitationForm } from './InvitationForm';

export const addressOf = ({ email }: Invitation): string => email.trim();
export const isReady = (invitation: Invitation): boolean => isEmail(addressOf(invitation));

/** Whether there is an address. */
export const isChanged = (form: InvitationForm): boolean => form.some((invitation) => addressOf(invitation) !== '');
/** Whether something would be lost with it. */
export const isUnsent = (form: InvitationForm): boolean => isChanged(form.filter(({ onItsWay }) => !onItsWay));

/** There is an empty one for the next address once all are complete. */
export const withNext = (form: InvitationForm): InvitationForm =>
  form.every(isReady) ? [...form, ...initialInvitationForm] : form;

/** All that are complete are about to be sent. */
export const markSending = (form: InvitationForm): InvitationForm =>
  form.map((invitation) => (isReady(invitation) ? { ...invitation, onItsWay: true } : invitation));

/** The form was left. What is on its way stays until it is sent. */
export const whatToKeep = (form: InvitationForm): InvitationForm => withNext(form.filter(({ onItsWay }) => onItsWay));

/** Another address is another invitation. */
export const edit = (form: InvitationForm, index: number, email: string): InvitationForm => {
  const edited = form.map((invitation, at) => {
    if (at !== index) return invitation;
    return addressOf(invitation) === email.trim() ? { ...invitation, email } : { email };
  });
  return form.every(isReady) ? withNext(edited) : edited;
};

/** Who has been invited leaves the form. Who has not stays there with the reason. */
export const applyAnswer = (
  form: InvitationForm,
  address: string,
  failure?: Required<Pick<Invitation, 'id' | 'problem'>>,
): InvitationForm =>
  withNext(
    form.flatMap((invitation) => {
      if (addressOf(invitation) !== address) return invitation;
      const { onItsWay: _, ...unsent } = invitation;
      return failure ? { ...unsent, ...failure } : [];
    }),
  );
