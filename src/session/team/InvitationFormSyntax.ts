import { isEmail } from '../../core/isEmail';
import { type Invitation, type InvitationForm, initialInvitationForm } from './InvitationForm';

export const addressOf = ({ email }: Invitation): string => email.trim();
export const isReady = (invitation: Invitation): boolean => isEmail(addressOf(invitation));

/** Whether any address was entered. */
export const isChanged = (form: InvitationForm): boolean => form.some((invitation) => addressOf(invitation) !== '');
/** Whether closing the form would lose an address that is not being sent yet. */
export const isUnsent = (form: InvitationForm): boolean => isChanged(form.filter(({ onItsWay }) => !onItsWay));

/** Appends an empty row once all addresses are complete. */
export const withNext = (form: InvitationForm): InvitationForm =>
  form.every(isReady) ? [...form, ...initialInvitationForm] : form;

/** Marks all complete addresses as being sent. */
export const markSending = (form: InvitationForm): InvitationForm =>
  form.map((invitation) => (isReady(invitation) ? { ...invitation, onItsWay: true } : invitation));

/** What remains of a form that the user has closed: the invitations that are still being sent. */
export const whatToKeep = (form: InvitationForm): InvitationForm => withNext(form.filter(({ onItsWay }) => onItsWay));

/** Changes the address of a row. A different address makes it a new invitation, without the old id and problem. */
export const edit = (form: InvitationForm, index: number, email: string): InvitationForm => {
  const edited = form.map((invitation, at) => {
    if (at !== index) return invitation;
    return addressOf(invitation) === email.trim() ? { ...invitation, email } : { email };
  });
  return form.every(isReady) ? withNext(edited) : edited;
};

/** Removes an address after its invitation has succeeded. After a failure, keeps the address with the reason. */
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
