import { type ReactNode, useRef, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native';
import { Effect } from '../src/effect';
import { Icon } from '../src/ui/components/Icon';
import { Labels, setLocale } from '../src/ui/labels/Labels';
import { AnimatableView } from '../src/ui/native/AnimatableView';
import { Button } from '../src/ui/native/Button';
import { DatePickerIOS } from '../src/ui/native/date/DatePickerIOS';
import { pickDateTime } from '../src/ui/native/date/pickDateTime';
import { HtmlView } from '../src/ui/native/email/HtmlView';
import { MarkDown } from '../src/ui/native/email/MarkDown';
import { Hyperlink } from '../src/ui/native/Hyperlink';
import { LogoImage } from '../src/ui/native/LogoImage';
import { List } from '../src/ui/native/list/List';
import { ListPlaceholder } from '../src/ui/native/list/ListPlaceholder';
import { Dialog } from '../src/ui/native/overlay/Dialog';
import { Drawer, type DrawerControls } from '../src/ui/native/overlay/Drawer';
import { PopupMenu } from '../src/ui/native/overlay/PopupMenu';
import { SegmentedControls } from '../src/ui/native/SegmentedControls';
import { StoredImage } from '../src/ui/native/StoredImage';
import { TabView } from '../src/ui/native/TabView';
import { TouchableOpacity } from '../src/ui/native/TouchableOpacity';
import { TextInput } from '../src/ui/native/typing/TextInput';
import { Colors } from '../src/ui/style/Colors';
import { Container } from '../src/ui/style/Container';
import { Icons } from '../src/ui/style/Icons';
import { Components } from './Components';
import { Inputs } from './Inputs';
import { NamedViews } from './NamedViews';
import { SessionComponents } from './SessionComponents';

// A page for development that shows most views, and every icon and colour of the app. Not part of any bundle.

const markdown = `# A heading

Some **bold**, *slanted*, ~~deleted~~ and \`typed\` text with [a link](https://example.com) &amp; more.

1. One
2. Two
   - [x] inside
   - [ ] not yet

> A quotation

| Skill | Calls |
| --- | ---: |
| Sales | 12 |

---

    and code`;

const html = `<body bgcolor="#ffffff"><p>Dear customer,</p>
<table width="600" cellpadding="8" style="border: 1px solid #249b60"><tr><td bgcolor="#dfefe2">Your order</td>
<td align="right"><a href="https://example.com/order/1">is on its way</a></td></tr></table>
<script>document.body.textContent = 'This must not run'</script></body>`;

const AllIcons = () => (
  <View style={styles.wrapped}>
    {Object.entries(Icons).map(([name, glyph]) =>
      typeof glyph === 'string' ? (
        <View key={name} style={styles.sample}>
          <Icon glyph={glyph} style={styles.glyph} />
          <Text style={styles.name}>{name}</Text>
        </View>
      ) : null,
    )}
  </View>
);
const AllColours = () => (
  <View style={styles.wrapped}>
    {Object.entries(Colors).map(([name, backgroundColor]) => (
      <View key={name} style={styles.sample}>
        <View style={[styles.colour, { backgroundColor }]} />
        <Text style={styles.name}>{name}</Text>
      </View>
    ))}
  </View>
);

const Gallery = () => {
  const left = useRef<DrawerControls>(null);
  const right = useRef<DrawerControls>(null);
  const [said, setSaid] = useState('Nothing yet');
  const [chosen, setChosen] = useState(0);
  const [tab, setTab] = useState(0);
  const [dialog, setDialog] = useState(false);
  const [date, setDate] = useState(Date.now);
  const [czech, setCzech] = useState(Labels.locale === 'cs_CZ');

  const say = (what: string) => Effect.sync(() => setSaid(what));
  const pickDate = (at: number) => Effect.sync(() => setDate(at));
  const openPicker = (mode: 'date' | 'time') => () =>
    Effect.flatMap(pickDateTime(mode, date), (at) => (at === undefined ? say('Dismissed') : pickDate(at)));
  const translate = Effect.sync(() => {
    setLocale(czech ? 'en_US' : 'cs_CZ');
    setCzech(!czech);
  });
  const when = Labels.dateTimeFormat.formatDate(date, true);

  const views: Readonly<Record<string, ReactNode>> = {
    Button: (
      <View style={styles.row}>
        <Button title={czech ? 'In English' : 'Česky'} onPress={() => translate} />
        <Button title="Slow" color={Colors.blue} onPress={() => Effect.delay(say('Done'), 2000)} />
        <Button title="Disabled" disabled onPress={() => say('Never')} />
      </View>
    ),
    Drawer: (
      <View style={styles.row}>
        <Button title="Left" onPress={() => left.current!.open} />
        <Button title="Right" onPress={() => right.current!.open} />
      </View>
    ),
    Dialog: <Button title="Open" onPress={() => Effect.sync(() => setDialog(true))} />,
    PopupMenu: (
      <PopupMenu
        aria-label={Labels.iconButtons.moreOptions}
        options={['Call', 'Edit', 'Offer to others']}
        onSelect={(index) => say(`Option ${index}`)}
        style={[Container.centered, styles.icon]}
      >
        <Icon glyph={Icons.contextMenu} style={styles.glyph} />
      </PopupMenu>
    ),
    SegmentedControls: (
      <SegmentedControls
        aria-label="Type"
        options={[Labels.contact.person, Labels.contact.group]}
        selectedIndex={chosen}
        onSelection={(index) => Effect.sync(() => setChosen(index))}
      />
    ),
    TabView: (
      <View style={styles.tabs}>
        <TabView
          navigationState={{ index: tab, routes: ['first', 'second'] }}
          onIndexChange={(index) => Effect.sync(() => setTab(index))}
          renderScene={(route) => <Text style={styles.padded}>The {route} tab</Text>}
          lazy
        >
          <SegmentedControls
            aria-label="Tabs"
            options={['First', 'Second']}
            selectedIndex={tab}
            onSelection={(index) => Effect.sync(() => setTab(index))}
          />
        </TabView>
      </View>
    ),
    TextInput: <TextInput aria-label="Input" placeholder="Type here" onChangeText={say} style={styles.input} />,
    TouchableOpacity: (
      <TouchableOpacity onPress={() => say('Pressed')} style={styles.input}>
        <Text>Press me</Text>
      </TouchableOpacity>
    ),
    DatePickerIOS: (
      <View style={styles.row}>
        <DatePickerIOS mode="date" date={date} onDateChange={pickDate} />
        <DatePickerIOS mode="time" date={date} onDateChange={pickDate} />
      </View>
    ),
    pickDateTime: (
      <View style={styles.row}>
        <Button title={Labels.dateSelect.date} onPress={openPicker('date')} />
        <Button title={Labels.task.time} onPress={openPicker('time')} />
        <Text>{when}</Text>
      </View>
    ),
    Hyperlink: <Hyperlink>Write to ann@example.com, or see www.example.com/help.</Hyperlink>,
    MarkDown: <MarkDown>{markdown}</MarkDown>,
    HtmlView: <HtmlView html={html} onLink={(url) => say(`Link to ${url}`)} />,
    AnimatableView: (
      <View style={styles.row}>
        <AnimatableView animation="pulse">
          <Image source={LogoImage.logo} style={styles.logo} />
        </AnimatableView>
        <AnimatableView animation="fadeOut">
          <Image source={LogoImage.stagingLogo} style={styles.logo} />
        </AnimatableView>
      </View>
    ),
    StoredImage: <StoredImage style={styles.icon} />,
    List: (
      <View style={styles.tabs}>
        <List
          rows={['A', 'Ann', 'Adam', 'B', 'Bob', 'Barbara']}
          keyOf={(row) => row}
          isHeading={(row) => row.length === 1}
          renderRow={(row) => (
            <Text style={row.length === 1 ? Container.listHeader.container : styles.padded}>{row}</Text>
          )}
        />
      </View>
    ),
    ListPlaceholder: (
      <ListPlaceholder text="Nothing found" action={{ title: 'Clear the search', onPress: () => Effect.void }} />
    ),
  };

  return (
    <Drawer
      ref={right}
      side="right"
      type="overlay"
      width={300}
      aria-label="Right"
      content={<Text>Right</Text>}
      style={styles.panel}
    >
      <Drawer
        ref={left}
        side="left"
        type="displace"
        width={300}
        aria-label="Left"
        content={<Text>Left</Text>}
        style={styles.panel}
      >
        <Text aria-live="polite" style={styles.said}>
          {said}
        </Text>
        <ScrollView style={Container.screenPadded}>
          <NamedViews views={views} />
          <Components say={say} />
          <Inputs say={say} />
          <SessionComponents say={say} />
          <NamedViews views={{ Icons: <AllIcons />, Colours: <AllColours /> }} />
        </ScrollView>
        <Dialog
          aria-label="Dialog"
          visible={dialog}
          onRequestClose={() => Effect.sync(() => setDialog(false))}
          style={styles.dialog}
        >
          <Button title={Labels.iconButtons.close} onPress={() => Effect.sync(() => setDialog(false))} />
        </Dialog>
      </Drawer>
    </Drawer>
  );
};

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  wrapped: { flexDirection: 'row', flexWrap: 'wrap' },
  sample: { width: 86, alignItems: 'center', padding: 4 },
  colour: { width: 64, height: 40, borderWidth: 1, borderColor: Colors.grayLight, borderRadius: 4 },
  name: { fontSize: 11, textAlign: 'center' },
  icon: { width: 48, height: 48 },
  glyph: { fontSize: 24 },
  logo: { width: 64, height: 64 },
  tabs: { height: 120 },
  input: { borderWidth: 1, borderColor: Colors.grayLight, borderRadius: 4, padding: 12 },
  padded: { padding: 8 },
  panel: { backgroundColor: Colors.white, padding: 16 },
  dialog: { padding: 16 },
  said: { backgroundColor: Colors.green, color: Colors.white, padding: 12 },
});

createRoot(document.getElementById('root')!).render(<Gallery />);
