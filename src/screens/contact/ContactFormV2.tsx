import { StyleSheet, View } from 'react-native';
import { Effect } from '../../effect';
import { canSave, type EditState, isChanged } from '../../services/addressbook/EditState';
import { ContactFormRow, type ContactFormRowEvent } from '../../ui/components/ContactFormRow';
import { FormButtons } from '../../ui/components/FormButtons';
import { DiscardQuestion, LeaveGuard } from '../../ui/components/LeaveGuard';
import { ListHeader } from '../../ui/components/ListHeader';
import type { Action, Self } from '../../ui/framework/component';
import { StateAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { FormScroll } from '../../ui/native/FormScroll';
import { SegmentedControls } from '../../ui/native/SegmentedControls';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { type ContactEdited, contactFormGroups, type FormRow, saveProblem } from './contactFormRows';

export interface ContactFormV2 {
  readonly editState: EditState;
}
export type ContactFormEvent =
  | ContactEdited
  /** `PersonPressed` and `GroupPressed` are toggles: pressing the current kind makes the contact anonymous. */
  | { readonly __tpe: 'PersonPressed' }
  | { readonly __tpe: 'GroupPressed' }
  | { readonly __tpe: 'Cancelled' }
  | { readonly __tpe: 'Submitted'; readonly isNew: boolean };

interface FormState {
  /** The id of the focused row. */
  readonly focus?: string;
  readonly cancelling: boolean;
}
type Form = Self<ContactFormV2, ContactFormEvent, FormState, never>;

const kinds: readonly string[] = ['Person', 'Group'];

const setFocus = ({ modifyState }: Form, id: string | undefined) =>
  modifyState(({ cancelling }) => ({ cancelling, ...(id !== undefined && { focus: id }) }));

const onRowEvent =
  (form: Form, { id, change, iconPressed, typeOf }: FormRow, next: string | undefined) =>
  (event: ContactFormRowEvent): Action => {
    const { props, state, send, navigator } = form;
    switch (event.__tpe) {
      case 'ItemChanged':
        return send(change(event.changedText));
      case 'IconPressed':
        return iconPressed ? send(iconPressed) : Effect.void;
      case 'ItemPressed':
        return typeOf
          ? navigator.push({ __tpe: 'LabelTypeSelector', contactId: props.editState.before.id, ...typeOf })
          : Effect.void;
      case 'OnFocus':
        return setFocus(form, id);
      case 'OnBlur':
        return state.focus === id ? setFocus(form, undefined) : Effect.void;
      case 'FocusNext':
        return setFocus(form, next);
    }
  };

/** The form for creating or editing a contact. The address book service holds the typed texts, not the component. */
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
    const changed = isChanged(editState) && !isSaving;
    const cancel = () => send({ __tpe: 'Cancelled' });
    const ask = (cancelling: boolean) => modifyState((formState) => ({ ...formState, cancelling }));
    const leave = () => (changed ? ask(true) : isSaving ? navigator.popOrExit : cancel());
    return (
      <View style={Container.screen}>
        <LeaveGuard changed={changed} onDiscard={cancel} />
        <DiscardQuestion visible={state.cancelling} onKeep={() => ask(false)} onDiscard={cancel} />
        <FormScroll
          footer={
            <FormButtons
              problem={saveProblem(editState, rows)}
              canSubmit={canSave(editState)}
              onCancel={isNew ? undefined : leave}
              onSubmit={() => send({ __tpe: 'Submitted', isNew })}
            />
          }
        >
          <View style={styles.switch}>
            <SegmentedControls
              aria-label={kind}
              options={[person, group]}
              selectedIndex={kinds.indexOf(editState.contact.tpe.__tpe)}
              onSelection={(index) => send({ __tpe: index === 0 ? 'PersonPressed' : 'GroupPressed' })}
            />
          </View>
          {groups.map(({ id, heading, rows: own }) => (
            // Focusable, so that the group of rows receives the focus when its focused row is removed.
            <View key={id} tabIndex={-1} style={Container.unmarked}>
              {heading !== undefined && <ListHeader title={heading} boxStyle={styles.heading} />}
              {own.map((row) => {
                const next = rows[rows.indexOf(row) + 1]?.id;
                return (
                  <ContactFormRow
                    key={row.id}
                    {...row.row}
                    nextOnLast={next !== undefined}
                    focused={state.focus === row.id}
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
