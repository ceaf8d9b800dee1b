import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Id } from '../src/core/Id';
import { Effect } from '../src/effect';
import type { FullCallInfo } from '../src/messages/call/FullCallInfo';
import type { ClientFileContent } from '../src/messages/shared/ClientMessageContent';
import type { FileId } from '../src/messages/shared/Ids';
import type { ClientUserTask } from '../src/messages/task/ClientUserTask';
import type { MobileRuntime } from '../src/services/MobileRuntime';
import type { Route } from '../src/services/navigation/Route';
import { placeholderLeg } from '../src/session/call/CallingState';
import { ActionBar, type ActionBarButton, ActionBarButtonType } from '../src/ui/components/ActionBar';
import { AuthoredBox } from '../src/ui/components/AuthoredBox';
import { ActiveCallItem } from '../src/ui/components/call/ActiveCallItem';
import { RoundButton } from '../src/ui/components/call/RoundButton';
import { RunningTime } from '../src/ui/components/call/RunningTime';
import { DetailRow } from '../src/ui/components/DetailRow';
import { FixedHeightContainer } from '../src/ui/components/FixedHeightContainer';
import { FileLinks } from '../src/ui/components/files/FileLinks';
import { FileUploadIndicator } from '../src/ui/components/files/FileUploadIndicator';
import { FileUploadProgress } from '../src/ui/components/files/FileUploadProgress';
import { HashTagDisplay } from '../src/ui/components/hashTag/HashTagDisplay';
import { HashTagList } from '../src/ui/components/hashTag/HashTagList';
import { IconTabBar } from '../src/ui/components/IconTabBar';
import { ListHeader } from '../src/ui/components/ListHeader';
import { Message, type MessageStatus } from '../src/ui/components/message/Message';
import { RightTabBar } from '../src/ui/components/notification/RightTabBar';
import { SkillDot } from '../src/ui/components/SkillDot';
import { SkillName } from '../src/ui/components/SkillName';
import { ActiveFilters } from '../src/ui/components/search/ActiveFilters';
import { EmphasizedText } from '../src/ui/components/search/EmphasizedText';
import { TouchableIcon } from '../src/ui/components/TouchableIcon';
import { TouchableText } from '../src/ui/components/TouchableText';
import { ActivityItem } from '../src/ui/components/task/ActivityItem';
import { type Action, RuntimeContext } from '../src/ui/framework/component';
import { Labels } from '../src/ui/labels/Labels';
import { QvLoader } from '../src/ui/native/QvLoader';
import { Colors } from '../src/ui/style/Colors';
import { Icons } from '../src/ui/style/Icons';
import { NamedViews } from './NamedViews';
import { configs, hashTags, makeSkill, shapes, skills, startTime } from './samples';

const assignableTo = { __tpe: 'Skills', skill: new Set(skills.map(({ id }) => id)) };
const task = { assignableTo } as unknown as ClientUserTask;
const info = { otherPartyName: 'Jana Nejedlá-Hrabalová', ringing: 0 } as FullCallInfo;
const call = { info, since: startTime, leg: placeholderLeg };

const message = { id: '1' as Id, senderName: 'Petr Novák', mine: false, time: '09:05' };
const statuses: readonly MessageStatus[] = [
  { __tpe: 'SendingStatus' },
  { __tpe: 'FailedStatus', actions: ['Remove', 'SendAgain'] },
  { __tpe: 'SentToServerStatus' },
  { __tpe: 'Seen' },
  { __tpe: 'SeenBy', names: ['Jana Nejedlá-Hrabalová', 'Petr Novák', 'Eva Malá'] },
];

const value = { __tpe: 'StringValue', string: 'rozbitý headset' } as const;

const files = ['Smlouva.pdf', ''].map((fileName) => ({ fileName, fileId: fileName }) as ClientFileContent);
const uploads = (
  [
    { __tpe: 'Uploading', percent: 40 },
    { __tpe: 'Uploading', percent: 0, isStuck: true },
    { __tpe: 'Failed', reason: 'Unanswered', message: 'No connection' },
    { __tpe: 'Done', file: { fileName: 'Smlouva.pdf' } as ClientFileContent },
  ] as const
).map((progress, index) => ({
  id: `${index}` as Id,
  fileName: 'Photo of the broken headset.jpg',
  uri: '',
  progress,
}));

/** Shows the components that do not need the session of a signed-in user. */
export const Components = ({ say }: { readonly say: (what: string) => Action }) => {
  const [on, setOn] = useState(true);
  const [tab, setTab] = useState(0);
  const toggle = Effect.sync(() => setOn(!on));
  const buttons: readonly ActionBarButton[] = [
    { type: ActionBarButtonType.toggle(on), icon: Icons.filter, label: Labels.navigation.filter },
    { type: 'Press', icon: Icons.add, label: Labels.notes.add, hasDot: true },
    { type: 'Press', label: Labels.email.reply },
    { type: 'Disabled', icon: Icons.call, label: Labels.navigation.call },
  ];
  const components: Readonly<Record<string, ReactNode>> = {
    ActiveCallItem: (
      <View>
        <ActiveCallItem {...call} signal={() => say('Hung up')} />
        <ActiveCallItem {...call} info={{ ...info, held: 3 }} signal={() => say('Hung up')} />
        <ActiveCallItem {...call} info={{ ringing: 0 } as FullCallInfo} signal={() => say('Hung up')} />
      </View>
    ),
    ActiveFilters: (
      <ActiveFilters
        filters={[
          { text: 'Complaints', clearLabel: Labels.list.clearFilter, clear: () => say('Filter cleared') },
          { text: '“router”', clearLabel: Labels.list.clearSearch, clear: () => say('Search cleared') },
        ]}
      />
    ),
    ActivityItem: (
      <ActivityItem
        icon={Icons.email}
        color={Colors.red}
        state="Overdue"
        title="The router does not work, and neither does the telephone"
        subtitle="Ann Lee > Jana Nejedlá-Hrabalová"
        trailing="14:30"
        task={task}
        skills={new Map(skills.map((skill) => [skill.id, skill]))}
      />
    ),
    ActionBar: <ActionBar buttons={buttons} signal={({ index }) => (index === 0 ? toggle : say(`Button ${index}`))} />,
    DetailRow: (
      <View>
        <DetailRow label={Labels.task.taskName}>The router does not work, and neither does the telephone</DetailRow>
        <DetailRow label={Labels.task.customer} color={Colors.green} onPress={() => say('Opened')}>
          Jana Nejedlá-Hrabalová
        </DetailRow>
      </View>
    ),
    EmphasizedText: <EmphasizedText text="What was searched for: www.example.com/router" emphasis="ro" />,
    FileLinks: <FileLinks files={files} signal={({ fileName }) => say(fileName)} />,
    FileUploadIndicator: <FileUploadIndicator fileName="Photo.jpg" percent={49.9} signal={({ __tpe }) => say(__tpe)} />,
    FileUploadProgress: (
      <FileUploadProgress uploads={uploads} showCancel showRemove showSendAgain signal={({ __tpe }) => say(__tpe)} />
    ),
    FixedHeightContainer: (
      <View>
        <FixedHeightContainer text="Switched" checked={on} signal={() => toggle} />
        <FixedHeightContainer text="Router" subtitle="Under the text" signal={() => say('Pressed')}>
          <SkillDot skill={makeSkill('circle', 3)} size={16} style={styles.dot} />
        </FixedHeightContainer>
        <FixedHeightContainer
          text="A text that is much longer than the row, so its beginning is cut off"
          rightIcon={Icons.call}
          rightIconColour={Colors.green}
          pressable={false}
          signal={() => say('Never')}
        />
      </View>
    ),
    HashTagDisplay: <HashTagDisplay hashTag={{ ...hashTags[0]!, __tpe: 'ValueHashTag', value }} configs={configs} />,
    HashTagList: <HashTagList hashTags={hashTags} configs={configs} color={Colors.blue} />,
    IconTabBar: (
      <IconTabBar
        tabs={[
          { icon: Icons.chat, label: Labels.notificationPanel.chatTab, disabled: true },
          { icon: Icons.info, label: Labels.contact.details },
          { icon: Icons.notes, label: Labels.navigation.notes },
          { icon: Icons.tasks, label: Labels.navigation.tasks },
        ]}
        selectedIndex={tab}
        signal={(index) => Effect.sync(() => setTab(index))}
      />
    ),
    ListHeader: <ListHeader title="Today" count={3} />,
    Message: (
      <View>
        <Message
          {...message}
          status={{ __tpe: 'ReceivedStatus' }}
          text={`Look at www.example.com/help. ${'Donaudampfschiff'.repeat(9)}`}
          dayMarker={startTime}
          signal={({ __tpe }) => say(__tpe)}
        />
        {statuses.map((status) => (
          <Message
            key={status.__tpe}
            {...message}
            mine
            status={status}
            text="The router is on its way."
            files={status.__tpe === 'Seen' ? [{ fileId: '1' as FileId, name: 'router.pdf' }] : []}
            signal={({ __tpe }) => say(__tpe)}
          />
        ))}
        <Message
          {...message}
          isNew
          status={{ __tpe: 'OnItsWay' }}
          backgroundColor={Colors.blueUltraLight}
          text="To a customer"
          signal={({ __tpe }) => say(__tpe)}
        />
      </View>
    ),
    QvLoader: (
      <View style={[styles.row, styles.dark]}>
        <QvLoader {...QvLoader.small} />
        <QvLoader {...QvLoader.blue} />
        <QvLoader {...QvLoader.white} />
        <QvLoader {...QvLoader.largeWhite} />
      </View>
    ),
    RightTabBar: (
      <RightTabBar
        tabs={[
          [Labels.notificationPanel.tasksTab, 12],
          [Labels.notificationPanel.chatTab, 0],
        ]}
        selectedIndex={tab}
        signal={(index) => Effect.sync(() => setTab(index))}
      />
    ),
    'RoundButton, RunningTime': (
      <View style={styles.row}>
        <RoundButton
          aria-label={Labels.iconButtons.speaker}
          glyph={Icons.speaker}
          role="switch"
          aria-checked={on}
          {...(on && { backgroundColor: Colors.blue })}
          onPress={() => toggle}
        />
        <RoundButton
          aria-label={Labels.call.decline}
          caption={Labels.call.decline}
          glyph={Icons.hangUp}
          backgroundColor={Colors.red}
          onPress={() => say('Declined')}
        />
        <RunningTime since={startTime} />
      </View>
    ),
    SkillName: <SkillName skill={skills[0]!} />,
    SkillDot: (
      <View style={styles.row}>
        {[...Array(14).keys()].map((scheme) => (
          <SkillDot key={scheme} skill={makeSkill(shapes[scheme % 3]!, scheme)} size={16} />
        ))}
      </View>
    ),
    AuthoredBox: (
      <View>
        <AuthoredBox name="Eva Malá" at={startTime}>
          <FileLinks files={files} signal={({ fileName }) => say(fileName)} />
        </AuthoredBox>
        <AuthoredBox name="Ann Lee" at={startTime} sending>
          <EmphasizedText text="The router is on its way." />
        </AuthoredBox>
      </View>
    ),
    'TouchableIcon, TouchableText': (
      <View style={styles.row}>
        <TouchableIcon aria-label={Labels.iconButtons.close} glyph={Icons.close} signal={() => say('Closed')} />
        <TouchableIcon
          aria-label={Labels.iconButtons.close}
          glyph={Icons.close}
          enabled={false}
          hideWhenDisabled={false}
          signal={() => say('Never')}
        />
        <TouchableText text={Labels.navigation.reset} signal={({ text }) => say(text)} />
      </View>
    ),
  };
  const runtime = { navigator: { push: ({ __tpe }: Route) => say(__tpe) } } as unknown as MobileRuntime;
  return (
    <RuntimeContext value={runtime}>
      <NamedViews views={components} />
    </RuntimeContext>
  );
};

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  dark: { backgroundColor: Colors.grayUltraDark, padding: 8 },
  dot: { marginRight: 16 },
});
