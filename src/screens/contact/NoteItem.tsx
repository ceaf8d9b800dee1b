import { StyleSheet, Text, View } from 'react-native';
import { timestampMillis } from '../../core/Id';
import { Effect } from '../../effect';
import type { ClientNote } from '../../messages/addressbook/ClientNote';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import type { HashTagId, NoteId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { NoteEdit } from '../../services/addressbook/ClientNotes';
import { AuthoredBox } from '../../ui/components/AuthoredBox';
import { FileLinks } from '../../ui/components/files/FileLinks';
import { getUserDisplayName } from '../../ui/components/getUserDisplayName';
import { HashTagList } from '../../ui/components/hashTag/HashTagList';
import { updateHashTags } from '../../ui/components/hashTag/hashTagText';
import {
  TextInputWithHashTags,
  type TextInputWithHashTagsEvent,
} from '../../ui/components/hashTag/TextInputWithHashTags';
import { UnsentMessageActions } from '../../ui/components/message/Message';
import { EmphasizedText } from '../../ui/components/search/EmphasizedText';
import type { Action, Self } from '../../ui/framework/component';
import { StateAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { useReturnFocus } from '../../ui/native/accessibility/useReturnFocus';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { finishTyping } from '../../ui/native/typing/finishTyping';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';

export interface NoteItem {
  readonly note: ClientNote;
  readonly editable: boolean;
  /** The new text, while the user is editing the note. */
  readonly edit?: NoteEdit;
  /** Set for a note that the server has not confirmed yet. */
  readonly progress?: 'Sending' | 'Failed';
  /** The text that the user searches for. It is bold wherever it occurs in the note. */
  readonly searchText?: string | undefined;
  readonly currentUserId: UserId;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly hashTagConfigs: ReadonlyMap<HashTagId, HashTagConfig>;
}
export type NoteItemEvent =
  /** The user is editing the note. If `edit` is missing, the user has cancelled, and the note keeps its old text. */
  | { readonly __tpe: 'NoteEdited'; readonly noteId: NoteId; readonly edit?: NoteEdit }
  | { readonly __tpe: 'NoteSaved'; readonly noteId: NoteId }
  | { readonly __tpe: 'NoteSentAgain'; readonly noteId: NoteId }
  | { readonly __tpe: 'NoteDiscarded'; readonly noteId: NoteId }
  | { readonly __tpe: 'NoteFileOpened'; readonly file: ClientFileContent };

interface State {
  /** Lets the input take the focus after "Edit" is pressed, but not when a reopened screen shows an unfinished edit. */
  readonly shouldFocusInput: boolean;
}
type Item = Self<NoteItem, NoteItemEvent, State, never>;

interface ButtonProps {
  readonly text: string;
  readonly press: () => Action;
}
/** The buttons below a note. The last button takes the focus when the user stops editing and the input closes. */
const Buttons = ({ buttons, open }: { readonly buttons: readonly ButtonProps[]; readonly open: boolean }) => {
  const last = useReturnFocus(open);
  return (
    buttons.length > 0 && (
      <View style={styles.buttons}>
        {buttons.map((button, index) => {
          const isLast = index === buttons.length - 1;
          return (
            <TouchableOpacity
              key={String(isLast)}
              ref={isLast ? last : undefined}
              ignoreWhileBusy
              onPress={button.press}
              style={[styles.button, !isLast && styles.first]}
            >
              <Text style={styles.buttonText}>{button.text}</Text>
            </TouchableOpacity>
          );
        })}
      </View>
    )
  );
};

const getNoteButtons = ({ props, send, modifyState }: Item): readonly ButtonProps[] => {
  const { note, editable, edit, progress } = props;
  const { noteId, content } = note;
  const { cancel, save, edit: editLabel, sendAgain } = Labels.notes;
  if (progress) {
    return progress === 'Sending'
      ? []
      : [
          { text: Labels.chat.remove, press: () => send({ __tpe: 'NoteDiscarded', noteId }) },
          { text: sendAgain, press: () => send({ __tpe: 'NoteSentAgain', noteId }) },
        ];
  }
  if (content.__tpe === 'FileNote') return [];
  if (edit) {
    return [
      { text: cancel, press: () => send({ __tpe: 'NoteEdited', noteId }) },
      ...(editable
        ? [{ text: save, press: () => Effect.andThen(finishTyping, send({ __tpe: 'NoteSaved', noteId })) }]
        : []),
    ];
  }
  const { textContent, hashTags } = content;
  const begin = Effect.andThen(
    modifyState(() => ({ shouldFocusInput: true })),
    send({ __tpe: 'NoteEdited', noteId, edit: { text: textContent.content, hashTags } }),
  );
  return editable ? [{ text: editLabel, press: () => begin }] : [];
};

const renderContent = ({ props, state, send }: Item) => {
  const { note, edit, progress, searchText, hashTagConfigs } = props;
  const { noteId, content: noteContent } = note;
  if (noteContent.__tpe === 'FileNote') {
    const { fileContent } = noteContent;
    return progress ? (
      <Text style={styles.text}>{fileContent.fileName}</Text>
    ) : (
      <View style={styles.file}>
        <FileLinks files={[fileContent]} signal={(file) => send({ __tpe: 'NoteFileOpened', file })} />
      </View>
    );
  }
  const { textContent, hashTags } = noteContent;
  if (!edit) {
    return (
      <>
        <EmphasizedText text={textContent.content} emphasis={searchText} style={styles.text} />
        {hashTags.size > 0 && (
          <HashTagList hashTags={hashTags} configs={hashTagConfigs} color={Colors.grayDark} style={styles.hashTags} />
        )}
      </>
    );
  }
  const onInput = (event: TextInputWithHashTagsEvent) =>
    event.__tpe === 'InputChanged'
      ? send({
          __tpe: 'NoteEdited',
          noteId,
          edit: {
            text: event.text ?? '',
            hashTags: updateHashTags({ text: textContent.content, hashTags }, event.hashTags, hashTagConfigs.values()),
          },
        })
      : Effect.void;
  return (
    <TextInputWithHashTags
      value={edit.text}
      hashTags={hashTagConfigs}
      attachEnabled={false}
      autoFocus={state.shouldFocusInput}
      style={styles.input}
      signal={onInput}
    />
  );
};

/** A note on a contact: either text or a file. The author can edit the text for a limited time. */
export const NoteItem = StateAndSignal<NoteItem, NoteItemEvent>()({
  displayName: 'NoteItem',
  initialState: (): State => ({ shouldFocusInput: false }),
  render: (item) => {
    const { note, edit, progress, currentUserId, users } = item.props;
    return (
      <AuthoredBox
        name={getUserDisplayName(users, currentUserId, note.by)}
        at={timestampMillis(note.updateId)}
        sending={progress === 'Sending'}
        boxStyle={styles.box}
      >
        <View style={styles.content}>
          <Text style={styles.heading}>{Labels.notes.noteHeading}</Text>
          {renderContent(item)}
          {progress === 'Failed' && (
            <Text role="alert" style={Container.fieldError}>
              {Labels.notes.notSent}
            </Text>
          )}
          {progress === 'Sending' && (
            <UnsentMessageActions
              key={note.noteId}
              sending
              actions={['Remove']}
              onPress={() => item.send({ __tpe: 'NoteDiscarded', noteId: note.noteId })}
            />
          )}
        </View>
        <Buttons buttons={getNoteButtons(item)} open={edit !== undefined} />
      </AuthoredBox>
    );
  },
});

const styles = StyleSheet.create({
  box: { padding: 0, backgroundColor: Colors.yellowUltraLight, overflow: 'hidden' },
  content: { padding: Dimensions.space8, gap: Dimensions.space4 },
  heading: { color: Colors.yellow, fontWeight: 'bold' },
  text: { color: Colors.grayBlack, fontSize: FontSize.size15 },
  // The link is taller than its text, so that it is easy to press. The negative margin removes the extra space.
  file: { marginVertical: -Dimensions.space8 },
  hashTags: { marginTop: Dimensions.space4 },
  input: { borderColor: Colors.gray, borderWidth: Dimensions.space1, borderTopWidth: 0 },
  buttons: { flexDirection: 'row', borderTopColor: Colors.gray, borderTopWidth: Dimensions.space1 },
  button: { flex: 1, minHeight: Dimensions.minTouchSize, alignItems: 'center', justifyContent: 'center' },
  first: { borderRightColor: Colors.gray, borderRightWidth: Dimensions.space1 },
  buttonText: { color: Colors.grayBlack, fontSize: FontSize.size15, textAlign: 'center' },
});
