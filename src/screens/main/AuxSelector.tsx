import { type ComponentProps, useLayoutEffect, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { UserStateInfo } from '../../services/userState/UserStateInfo';
import * as UserStateInfoSyntax from '../../services/userState/UserStateInfoSyntax';
import { Avatar } from '../../ui/components/Avatar';
import { SourcedComponent } from '../../ui/framework/kinds';
import { formatDuration } from '../../ui/labels/formatDuration';
import { Labels } from '../../ui/labels/Labels';
import { moveFocusInto } from '../../ui/native/accessibility/focus';
import { useReturnFocus } from '../../ui/native/accessibility/useReturnFocus';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { MenuRow } from './MenuRow';

export interface AuxSelector {
  readonly userId: UserId;
  readonly name: string;
  readonly avatarAvailable: boolean;
}
export type AuxSelectorEvent =
  { readonly __tpe: 'AuxSelectorGoOffline' } | { readonly __tpe: 'AuxSelectorMove'; readonly to: UserStateInfo };

const keyOf = (info: UserStateInfo) =>
  `${info.__tpe} ${info.__tpe === 'AuxStateInfo' ? info.aux.id : info.workspace.id}`;

/** Describes a state to screen readers, such as "Lunch, 20 minutes left today". The screen shows only "Lunch 00:20". */
const describeState = (info: UserStateInfo, isCurrent: boolean) => {
  const { limit, leaveLimit } = info.__tpe === 'AuxStateInfo' ? info.aux : {};
  // `leaveLimit` limits a single stay in a state, so it matters only for the user's current state.
  const limitKind = isCurrent && leaveLimit !== undefined ? 'Stay' : limit !== undefined ? 'Day' : undefined;
  return `${info.name}, ${Labels.team.timeInState(info.duration, limitKind)}`;
};

const rowHeight = Dimensions.space48;

/** The list of states, at most 60 % of the screen's height. Half a row stays visible at the end to hint at more. */
const StateList = ({
  currentIndex,
  children,
}: ComponentProps<typeof ScrollView> & { readonly currentIndex: number }) => {
  const rows = Math.floor((useWindowDimensions().height * 0.6) / rowHeight) - 0.5;
  const list = useRef<ScrollViewInstance>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls to the current state only when the list opens
  useLayoutEffect(() => {
    list.current?.scrollTo({ y: (currentIndex - rows / 2) * rowHeight, animated: false });
    // The list opens above its button, where users of screen readers would miss it. So the focus moves into the list.
    const view = list.current?.getNativeScrollRef();
    if (view) moveFocusInto(view);
  }, []);
  return (
    <ScrollView
      ref={list}
      role="radiogroup"
      aria-label={Labels.team.ownState}
      tabIndex={-1}
      style={[styles.choices, Container.noFocusOutline, { maxHeight: rows * rowHeight }]}
    >
      {children}
    </ScrollView>
  );
};

const Header = ({ expanded, ...props }: ComponentProps<typeof TouchableOpacity> & { readonly expanded: boolean }) => (
  <TouchableOpacity
    {...props}
    ref={useReturnFocus(expanded)}
    aria-expanded={expanded}
    style={[Container.row, styles.header]}
  />
);

/** Shows the state of the signed-in user, such as "Lunch", and lets them choose another one or go offline. */
export const AuxSelector = SourcedComponent<AuxSelector, AuxSelectorEvent>()({
  displayName: 'AuxSelector',
  source: ({ userStates }, { userId }) => userStates.stateChoices(userId),
  initialState: () => ({ expanded: false }),
  render: ({ props: { userId, name, avatarAvailable }, state: { expanded }, value, send, modifyState }) => {
    if (!value) return null;
    const { current, choices } = value;
    const isCurrentState = (info: UserStateInfo) => current !== undefined && keyOf(info) === keyOf(current);
    const setExpanded = (to: boolean) => modifyState(() => ({ expanded: to }));
    return (
      <View style={styles.selector}>
        {expanded && (
          <>
            <StateList currentIndex={choices.findIndex(isCurrentState)}>
              {choices.map((info) => (
                <MenuRow
                  key={keyOf(info)}
                  role="radio"
                  aria-checked={isCurrentState(info)}
                  current={isCurrentState(info)}
                  glyph={Icons.byKey(info.iconSetId)}
                  color={Colors[UserStateInfoSyntax.colour(info)]}
                  name={info.name}
                  duration={formatDuration(info.duration)}
                  aria-label={describeState(info, false)}
                  onPress={() => Effect.andThen(send({ __tpe: 'AuxSelectorMove', to: info }), setExpanded(false))}
                />
              ))}
            </StateList>
            <MenuRow
              glyph={Icons.account}
              color={Colors.salmon}
              name={Labels.team.goOffline}
              onPress={() => send({ __tpe: 'AuxSelectorGoOffline' })}
            />
          </>
        )}
        <Header
          expanded={expanded}
          aria-label={`${name}, ${current ? describeState(current, true) : Labels.team.noState}`}
          onPress={() => setExpanded(!expanded)}
        >
          <Avatar userId={userId} hasImage={avatarAvailable} />
          <View style={Container.fill}>
            <Text numberOfLines={1} style={styles.name}>
              {name}
            </Text>
            <View style={Container.row}>
              <Text numberOfLines={1} style={[styles.state, Container.fill]}>
                {current?.name ?? Labels.team.noState}
              </Text>
              {current && <Text style={[styles.state, styles.duration]}>{formatDuration(current.duration)}</Text>}
            </View>
          </View>
        </Header>
      </View>
    );
  },
});

const styles = StyleSheet.create({
  selector: { flexShrink: 1, borderTopWidth: Dimensions.space1, borderTopColor: Colors.grayDark },
  choices: { flexGrow: 0, borderBottomWidth: Dimensions.space1, borderBottomColor: Colors.grayDark },
  header: {
    minHeight: 64,
    paddingHorizontal: Dimensions.standard,
    borderTopWidth: Dimensions.space1,
    borderTopColor: Colors.grayDark,
  },
  name: { color: Colors.white, fontSize: FontSize.size16, fontWeight: 'bold' },
  duration: { marginLeft: Dimensions.space8 },
  state: { color: Colors.grayLight, fontSize: FontSize.size14 },
});
