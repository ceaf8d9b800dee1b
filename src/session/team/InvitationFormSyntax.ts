import { isEmail } from '../../core/isEmail';
import { type Invitation, type InvitationForm, initialInvitationForm } from './InvitationForm';

export const getAddress = ({ email }: Invitation): string => email.trim();
export const hasValidAddress = (invitation: Invitation): boolean => isEmail(getAddress(invitation));

/** Whether any address was entered. */
export const isChanged = (form: InvitationForm): boolean => form.some((invitation) => getAddress(invitation) !== '');
/** Whether closing the form would lose an address that is not being sent yet. */
export const hasUnsentAddress = (form: InvitationForm): boolean =>
  isChanged(form.filter(({ isSending }) => !isSending));

/** Appends an empty row once all addresses are complete. */
export const appendEmptyRow = (form: InvitationForm): InvitationForm =>
  form.every(hasValidAddress) ? [...form, ...initialInvitationForm] : form;

/** Marks all complete addresses as being sent. */
export const markSending = (form: InvitationForm): InvitationForm =>
  form.map((invitation) => (hasValidAddress(invitation) ? { ...invitation, isSending: true } : invitation));

/** What remains of a form that the user has closed: the invitations that are still being sent. */
export const keepPendingInvitations = (form: InvitationForm): InvitationForm =>
  appendEmptyRow(form.filter(({ isSending }) => isSending));

/** Changes the address of a row. A different address makes the row a new invitation, without the old id and problem. */
export const editAddress = (form: InvitationForm, index: number, email: string): InvitationForm => {
  const edited = form.map((invitation, at) => {
    if (at !== index) return invitation;
    return getAddress(invitation) === email.trim() ? { ...invitation, email } : { email };
  });
  return form.every(hasValidAddress) ? appendEmptyRow(edited) : edited;
};

/** Removes an address after its invitation has succeeded. After a failure, keeps the address with the reason. */
export const applySendResult = (
  form: InvitationForm,
  address: string,
  failure?: Required<Pick<Invitation, 'id' | 'problem'>>,
): InvitationForm =>
  appendEmptyRow(
    form.flatMap((invitation) => {
      if (getAddress(invitation) !== address) return invitation;
      const { isSending: _, ...unsent } = invitation;
      return failure ? { ...unsent, ...failure } : [];
    }),
  );
