import { StyleSheet, View } from 'react-native';
import { Effect } from '../../effect';
import { canSave, type EditState, hasUnsavedChanges } from '../../services/addressbook/EditState';
import { ContactFormRow, type ContactFormRowEvent } from '../../ui/components/form/ContactFormRow';
import { FormButtons } from '../../ui/components/form/FormButtons';
import { DiscardChangesDialog, LeaveGuard } from '../../ui/components/form/LeaveGuard';
import { ListHeader } from '../../ui/components/ListHeader';
import type { Action, Self, Signal } from '../../ui/framework/component';
import { StateAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { FormScroll } from '../../ui/native/FormScroll';
import { SegmentedControls } from '../../ui/native/SegmentedControls';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { type ContactEdited, contactFormGroups, describeSaveProblem, type FormRow } from './contactFormRows';

export interface ContactFormV2 {
  readonly editState: EditState;
}
export type ContactFormEvent =
  | ContactEdited
  /** Pressing the kind that is already selected makes the contact anonymous: neither a person nor a group. */
  | { readonly __tpe: 'PersonPressed' }
  | { readonly __tpe: 'GroupPressed' }
  | { readonly __tpe: 'Cancelled' }
  | { readonly __tpe: 'Submitted'; readonly isNew: boolean };

interface FormState {
  readonly focusedRowId?: string;
  readonly cancelling: boolean;
}
type Form = Self<ContactFormV2, ContactFormEvent, FormState, never>;

const contactKinds: readonly string[] = ['Person', 'Group'];

const focusRow = ({ modifyState }: Form, id: string | undefined) =>
  modifyState(({ cancelling }) => ({ cancelling, ...(id !== undefined && { focusedRowId: id }) }));

const onRowEvent =
  (form: Form, { id, toEdit, iconEdit, typeSelectorParams }: FormRow, next: string | undefined) =>
  (event: ContactFormRowEvent): Action => {
    const { props, state, send, navigator } = form;
    switch (event.__tpe) {
      case 'ItemChanged':
        return send(toEdit(event.changedText));
      case 'IconPressed':
        return iconEdit ? send(iconEdit) : Effect.void;
      case 'ItemPressed':
        return typeSelectorParams
          ? navigator.push({ __tpe: 'LabelTypeSelector', contactId: props.editState.before.id, ...typeSelectorParams })
          : Effect.void;
      case 'OnFocus':
        return focusRow(form, id);
      case 'OnBlur':
        return state.focusedRowId === id ? focusRow(form, undefined) : Effect.void;
      case 'FocusNext':
        return focusRow(form, next);
    }
  };

/** Whether leaving the form would lose changes. Changes that are being saved are not lost. */
const hasChangesToLose = (edit: EditState | undefined) =>
  edit !== undefined && hasUnsavedChanges(edit) && edit.progress?.__tpe !== 'InProgress';

interface GuardProps {
  /** Undefined while the form is closed. */
  readonly editState: EditState | undefined;
  readonly signal: Signal<ContactFormEvent>;
}
/** Belongs outside the tabs of a screen, because iPhones may not show the dialogs of a tab that is not selected. */
export const ContactFormGuard = ({ editState, signal }: GuardProps) => (
  <LeaveGuard hasChanges={hasChangesToLose(editState)} onDiscard={() => signal({ __tpe: 'Cancelled' })} />
);

/** The form for creating or editing a contact. The address book service, not the component, stores the typed text. */
export const ContactFormV2 = StateAndSignal<ContactFormV2, ContactFormEvent>()({
  displayName: 'ContactFormV2',
  initialState: (): FormState => ({ cancelling: false }),
  render: (form) => {
    const { props, state, send, modifyState, navigator } = form;
    const { editState } = props;
    const { isNew } = editState;
    const { kind, person, group } = Labels.contact;
    const groups = contactFormGroups(editState);
    const rows = groups.flatMap((group) => group.rows);
    const isSaving = editState.progress?.__tpe === 'InProgress';
    const cancel = () => send({ __tpe: 'Cancelled' });
    const setDiscardQuestionVisible = (cancelling: boolean) =>
      modifyState((formState) => ({ ...formState, cancelling }));
    const cancelOrAsk = () =>
      hasChangesToLose(editState) ? setDiscardQuestionVisible(true) : isSaving ? navigator.popOrExit : cancel();
    return (
      <View style={Container.screen}>
        <DiscardChangesDialog
          visible={state.cancelling}
          onKeep={() => setDiscardQuestionVisible(false)}
          onDiscard={cancel}
        />
        <FormScroll
          footer={
            <FormButtons
              problem={describeSaveProblem(editState, rows)}
              canSubmit={canSave(editState)}
              onCancel={isNew ? undefined : cancelOrAsk}
              onSubmit={() => send({ __tpe: 'Submitted', isNew })}
            />
          }
        >
          <View style={styles.switch}>
            <SegmentedControls
              aria-label={kind}
              options={[person, group]}
              selectedIndex={contactKinds.indexOf(editState.contact.tpe.__tpe)}
              onSelection={(index) => send({ __tpe: index === 0 ? 'PersonPressed' : 'GroupPressed' })}
            />
          </View>
          {groups.map(({ id, heading, rows: own }) => (
            // Focusable, so that the group of rows receives the focus when its focused row is removed.
            <View key={id} tabIndex={-1} style={Container.noFocusOutline}>
              {heading !== undefined && <ListHeader title={heading} boxStyle={styles.heading} />}
              {own.map((row) => {
                const next = rows[rows.indexOf(row) + 1]?.id;
                return (
                  <ContactFormRow
                    key={row.id}
                    {...row.row}
                    nextOnLast={next !== undefined}
                    focused={state.focusedRowId === row.id}
                    signal={onRowEvent(form, row, next)}
                  />
                );
              })}
            </View>
          ))}
        </FormScroll>
      </View>
    );
  },
});

const styles = StyleSheet.create({
  switch: { marginBottom: Dimensions.space8 },
  heading: { paddingHorizontal: 0, marginTop: Dimensions.space16 },
});
