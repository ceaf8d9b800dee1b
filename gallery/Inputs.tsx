import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { endOfDay } from '../src/core/DateTimeUtil';
import { Effect } from '../src/effect';
import type { UserInfo } from '../src/messages/user/UserInfo';
import { ContactFormRow } from '../src/ui/components/form/ContactFormRow';
import { FormButtons } from '../src/ui/components/form/FormButtons';
import { TextInputWithHashTags } from '../src/ui/components/hashTag/TextInputWithHashTags';
import { ClosedInput } from '../src/ui/components/message/ClosedInput';
import { ResizableInput } from '../src/ui/components/message/ResizableInput';
import { ResizableInputV2 } from '../src/ui/components/message/ResizableInputV2';
import { NavBarSearchV2 } from '../src/ui/components/search/NavBarSearchV2';
import { type BoxSelectEvent, SkillBoxSelect, UserBoxSelect } from '../src/ui/components/select/BoxSelect';
import { DateSelect } from '../src/ui/components/select/DateSelect';
import type { Action } from '../src/ui/framework/component';
import { Labels } from '../src/ui/labels/Labels';
import { Colors } from '../src/ui/style/Colors';
import { Icons } from '../src/ui/style/Icons';
import { NamedViews } from './NamedViews';
import { configs, skills, startTime, users } from './samples';

/** Shows the components for typing and selecting. */
export const Inputs = ({ say }: { readonly say: (what: string) => Action }) => {
  const [searchText, setSearchText] = useState<string>();
  const [reply, setReply] = useState<string>();
  const [note, setNote] = useState<string>();
  const [phone, setPhone] = useState('777 123');
  const [draft, setDraft] = useState('');
  const [date, setDate] = useState(endOfDay(startTime));
  const [chosen, setChosen] = useState(users);
  const [expanded, setExpanded] = useState(false);
  const choose = (event: BoxSelectEvent<UserInfo>) => {
    if (event.__tpe === 'OpenSearch') return Effect.sync(() => setChosen(users));
    if (event.__tpe === 'Focused') return Effect.sync(() => setExpanded(true));
    return Effect.sync(() => setChosen((now) => now.filter((user) => user !== event.item)));
  };
  const inputs: Readonly<Record<string, ReactNode>> = {
    BoxSelect: (
      <View>
        <UserBoxSelect items={chosen} label={Labels.task.assignedTo} canAdd expanded={expanded} signal={choose} />
        <SkillBoxSelect
          items={skills}
          label={Labels.task.skills}
          canAdd={false}
          expanded
          signal={({ __tpe }) => say(__tpe)}
        />
      </View>
    ),
    ClosedInput: (
      <ClosedInput reason={Labels.messenger.completed} unsentDraft="It comes tod" onRemove={() => say('Remove')} />
    ),
    ContactFormRow: (
      <View>
        <ContactFormRow
          items={[
            {
              ...{ value: phone, placeholder: Labels.contact.phone, keyboardType: 'phone-pad' },
              problem: phone.length < 9 ? Labels.contact.notPhone : '',
            },
            { value: Labels.contact.phoneMobile, placeholder: Labels.contact.label, editable: false },
          ]}
          trailingIcon={{ glyph: Icons.remove, 'aria-label': Labels.iconButtons.remove(phone) }}
          signal={(event) =>
            event.__tpe === 'ItemChanged' ? Effect.sync(() => setPhone(event.changedText)) : say(event.__tpe)
          }
        />
        <ContactFormRow items={[{ value: '', placeholder: Labels.contact.city }]} signal={({ __tpe }) => say(__tpe)} />
      </View>
    ),
    DateSelect: (
      <DateSelect date={date} valid={date > startTime} signal={(picked) => Effect.sync(() => setDate(picked))} />
    ),
    FormButtons: (
      <FormButtons
        problem={Labels.contact.noName}
        canSubmit={false}
        onCancel={() => say('Cancelled')}
        onSubmit={() => say('Never')}
      />
    ),
    NavBarSearchV2: (
      <View style={styles.row}>
        <NavBarSearchV2
          title={Labels.navigation.addressBook}
          searchText={searchText}
          signal={(event) =>
            event.__tpe === 'NavBarV2Changed' ? Effect.sync(() => setSearchText(event.text)) : say('Submitted')
          }
        />
      </View>
    ),
    ResizableInput: (
      <ResizableInput
        placeholder={Labels.chat.sendReply}
        sendLabel={Labels.chat.send}
        attachEnabled
        draft={draft}
        signal={(event) => Effect.sync(() => setDraft(event.__tpe === 'DraftChanged' ? event.text : ''))}
      />
    ),
    ResizableInputV2: (
      <ResizableInputV2
        placeholder={Labels.messenger.writeMessage}
        sendLabel={Labels.messenger.reply}
        attachEnabled={false}
        value={reply}
        signal={(event) => Effect.sync(() => setReply(event.__tpe === 'ValueChanged' ? event.value : undefined))}
      />
    ),
    TextInputWithHashTags: (
      <TextInputWithHashTags
        value={note}
        sendLabel={Labels.notes.add}
        hashTags={configs}
        attachEnabled
        signal={(event) => Effect.sync(() => setNote(event.__tpe === 'InputChanged' ? event.text : undefined))}
      />
    ),
  };
  return <NamedViews views={inputs} />;
};

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', backgroundColor: Colors.green, paddingHorizontal: 16 },
});
