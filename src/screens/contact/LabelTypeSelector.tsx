import { StyleSheet, View } from 'react-native';
import { Effect } from '../../effect';
import type { ContactEmailType } from '../../messages/contact/ContactEmail';
import type { ContactPhoneType } from '../../messages/contact/ContactPhoneNumber';
import { matchesRoute, type Route } from '../../services/navigation/Route';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { Footer } from '../../ui/components/Footer';
import { LeaveGuard } from '../../ui/components/form/LeaveGuard';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { connectScreen, StateAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Button } from '../../ui/native/Button';
import { FormScroll } from '../../ui/native/FormScroll';
import { TextInput } from '../../ui/native/typing/TextInput';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { contactOps } from './editContact';

type LabelTypeSelector = Pick<Route<'LabelTypeSelector'>, 'emailTypes' | 'chosen' | 'customText'>;
type LabelTypeEvent =
  | { readonly __tpe: 'EmailTypeChosen'; readonly tpe: ContactEmailType }
  | { readonly __tpe: 'PhoneTypeChosen'; readonly tpe: ContactPhoneType };

const emailTypes: readonly ContactEmailType[] = [{ __tpe: 'Work' }, { __tpe: 'Personal' }];
const phoneTypes: readonly ContactPhoneType[] = [
  { __tpe: 'Mobile' },
  { __tpe: 'Fixed' },
  { __tpe: 'Personal' },
  { __tpe: 'Fax' },
];

const emailChoice = (tpe: ContactEmailType) => ({
  text: Labels.emailTypeName(tpe),
  event: { __tpe: 'EmailTypeChosen', tpe } as const,
});
const phoneChoice = (tpe: ContactPhoneType) => ({
  text: Labels.phoneTypeName(tpe),
  event: { __tpe: 'PhoneTypeChosen', tpe } as const,
});

/** Lets the user choose the type of a phone number or e-mail address, or type a label of their own. */
const LabelTypeSelector = StateAndSignal<LabelTypeSelector, LabelTypeEvent>()({
  displayName: 'LabelTypeSelector',
  initialState: ({ customText = '' }) => ({ customText }),
  render: ({ props, state: { customText }, send, modifyState }) => {
    const choices = props.emailTypes ? emailTypes.map(emailChoice) : phoneTypes.map(phoneChoice);
    const tag = customText.trim();
    const submit = () => {
      if (tag === '') return Effect.void;
      const custom = { __tpe: 'Custom', tag } as const;
      return send((props.emailTypes ? emailChoice(custom) : phoneChoice(custom)).event);
    };
    return (
      <View style={Container.screenGray}>
        <LeaveGuard hasChanges={tag !== '' && tag !== props.customText} />
        <FormScroll
          contentContainerStyle={styles.content}
          footer={
            <Footer>
              <Button title={Labels.contact.submit} disabled={tag === ''} onPress={submit} />
            </Footer>
          }
        >
          <View role="radiogroup" aria-label={Labels.contact.label} style={styles.options}>
            {choices.map(({ text, event }) => (
              <FixedHeightContainer
                key={text}
                text={text}
                role="radio"
                checked={event.tpe.__tpe === props.chosen}
                signal={() => send(event)}
              />
            ))}
          </View>
          <TextInput
            aria-label={Labels.contact.addCustomLabel}
            placeholder={Labels.contact.addCustomLabel}
            placeholderTextColor={Colors.grayDark}
            returnKeyType="done"
            value={customText}
            onChangeText={(typed) => modifyState(() => ({ customText: typed }))}
            onSubmitEditing={submit}
            style={styles.input}
          />
        </FormScroll>
      </View>
    );
  },
});

export const labelTypeSelector: ScreenDefinition<'LabelTypeSelector'> = {
  screen: connectScreen(
    LabelTypeSelector,
    ({ emailTypes, chosen, customText }) => ({ emailTypes, chosen, ...(customText !== undefined && { customText }) }),
    (route, session) => (event) =>
      Effect.gen(function* () {
        if (!(yield* session.runtime.navigator.close(matchesRoute(route)))) return;
        const { phones, emails } = yield* contactOps(session, route.contactId);
        yield* event.__tpe === 'EmailTypeChosen'
          ? emails.setType(event.tpe, route.key)
          : phones.setType(event.tpe, route.key);
      }),
  ),
  header: () => <TitleNavBar isVisuallyHidden title={Labels.contact.label} />,
};

const line = { borderColor: Colors.grayUltraLight, borderTopWidth: Dimensions.space1 };
const styles = StyleSheet.create({
  content: { padding: 0 },
  options: { ...line, marginVertical: Dimensions.space16 },
  input: {
    ...line,
    borderBottomWidth: Dimensions.space1,
    minHeight: Dimensions.space48,
    paddingHorizontal: Dimensions.standard,
    backgroundColor: Colors.white,
    color: Colors.grayBlack,
    fontSize: FontSize.size14,
  },
});
