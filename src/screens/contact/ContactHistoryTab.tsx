import { StyleSheet, Text, View } from 'react-native';
import { timestampMillis } from '../../core/Id';
import type { ContactHistoryEntry } from '../../messages/addressbook/ContactHistoryEntry';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { HistoryData } from '../../services/addressbook/ContactData';
import { AuthoredBox } from '../../ui/components/AuthoredBox';
import { getUserDisplayName } from '../../ui/components/getUserDisplayName';
import { HashTagDisplay } from '../../ui/components/hashTag/HashTagDisplay';
import { SkillName } from '../../ui/components/SkillName';
import { SList, type SListEvent } from '../../ui/components/SList';
import { PropsAndSignal, Pure } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { type HistoryContext, type HistoryLine, historyLines } from './historyLines';

interface HistoryTabContext extends HistoryContext {
  readonly currentUserId: UserId;
  readonly users: ReadonlyMap<UserId, UserInfo>;
}
interface ContactUpdatedItem extends HistoryTabContext {
  readonly entry: ContactHistoryEntry;
}
export interface ContactHistoryTab extends HistoryTabContext {
  readonly history: HistoryData;
}

/** An entry of a contact's history: a change and its author. */
const ContactUpdatedItem = Pure<ContactUpdatedItem>()({
  displayName: 'ContactUpdatedItem',
  render: ({ props: { entry, currentUserId, users, ...context }, navigator }) => {
    const [entryId, , author] = entry;
    const renderLine = (line: HistoryLine) => {
      switch (line.__tpe) {
        case 'Label':
          return <Text style={styles.label}>{line.text}</Text>;
        case 'Value':
          return <Text style={styles.value}>{line.text}</Text>;
        case 'ContactLink':
          return (
            <TouchableOpacity
              role="link"
              onPress={() => navigator.push({ __tpe: 'ContactSingle', contactId: line.contactId })}
              style={styles.touch}
            >
              <Text style={[styles.value, Container.link]}>{line.text}</Text>
            </TouchableOpacity>
          );
        case 'Skills':
          return (
            <View style={styles.skills}>
              {line.skills.map((skill) => (
                <SkillName key={skill.id} skill={skill} textStyle={styles.label} />
              ))}
            </View>
          );
        case 'HashTag':
          return <HashTagDisplay hashTag={line.hashTag} configs={context.hashTagConfigs} />;
      }
    };
    return (
      <AuthoredBox
        name={getUserDisplayName(users, currentUserId, author)}
        at={timestampMillis(entryId)}
        boxStyle={styles.box}
      >
        {historyLines(entry, context).map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines of an entry never change their order
          <View key={index} style={styles.line}>
            {renderLine(line)}
          </View>
        ))}
      </AuthoredBox>
    );
  },
});

const HistoryList = SList<ContactUpdatedItem>({
  row: ContactUpdatedItem,
  key: ({ entry: [entryId] }) => entryId,
  rowHeight: 100,
  newestLast: true,
});

/** The history of a contact, with the latest change at the bottom. */
export const ContactHistoryTab = PropsAndSignal<ContactHistoryTab, SListEvent>()({
  displayName: 'ContactHistoryTab',
  render: ({ props: { history, ...context }, send }) => (
    <View style={Container.screenGray}>
      <HistoryList
        label={Labels.iconButtons.history}
        items={history.items.map((entry) => ({ entry, ...context }))}
        pages={history.pages}
        empty={{ text: Labels.contact.noChanges }}
        signal={send}
      />
    </View>
  ),
});

const styles = StyleSheet.create({
  box: { alignItems: 'center', gap: Dimensions.space4 },
  line: { maxWidth: '100%' },
  label: { color: Colors.grayBlack, fontSize: FontSize.size15, fontWeight: 'bold', textAlign: 'center' },
  value: { color: Colors.grayDark, fontSize: FontSize.size15, textAlign: 'center' },
  touch: { minHeight: Dimensions.minTouchSize, justifyContent: 'center', paddingHorizontal: Dimensions.space16 },
  skills: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: Dimensions.space16 },
});
