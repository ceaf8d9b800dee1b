import { ScrollView, StyleSheet, View } from 'react-native';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import {
  currentSection,
  type Route,
  type RouteName,
  type RouteSection,
  routeSections,
} from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import * as UserAuxTeamStateSyntax from '../../session/team/UserAuxTeamStateSyntax';
import type { UnsentContentKind } from '../../session/writing/UnsentContent';
import { BelowNotice } from '../../ui/components/NoticeArea';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { Icons } from '../../ui/style/Icons';
import { AuxSelector, type AuxSelectorEvent } from './AuxSelector';
import { MenuRow } from './MenuRow';

export interface LeftPanel {
  /** The current section of the app, highlighted in the menu. */
  readonly section: RouteSection;
  readonly userId: UserId;
  /** The user's profile. Undefined until it is loaded. */
  readonly user?: UserInfo | undefined;
  readonly avatarAvailable: boolean;
  readonly roomsKnown: boolean;
  /** Forms whose submission failed after the user had left them. The menu lists them for a retry. */
  readonly failedForms: MainScreenState['failedForms'];
}
export type LeftPanelEvent = { readonly __tpe: 'LeftPanelSelectionMade'; readonly route: Route } | AuxSelectorEvent;

export const leftPanelProps = (state: MainScreenState, userId: UserId): LeftPanel => {
  const { navigationState, userAuxTeam, messaging, failedForms } = state;
  const user = UserAuxTeamStateSyntax.ownProfile(userAuxTeam, userId);
  return {
    section: currentSection(navigationState),
    userId,
    user,
    avatarAvailable: user !== undefined && UserInfoSyntax.hasStoredAvatar(userAuxTeam.downloadedAvatars, user),
    roomsKnown: messaging.rooms.size > 0,
    failedForms,
  };
};

interface Entry {
  readonly glyph: Icons;
  readonly label: () => string;
  readonly isVisible?: (panel: LeftPanel) => boolean;
}
const entries: Readonly<Record<RouteSection, Entry>> = {
  Team: { glyph: Icons.team, label: () => Labels.navigation.team },
  Groups: { glyph: Icons.group, label: () => Labels.navigation.groups, isVisible: ({ roomsKnown }) => roomsKnown },
  Tasks: { glyph: Icons.tasks, label: () => Labels.navigation.tasks },
  AddressBook: { glyph: Icons.addressBook, label: () => Labels.navigation.addressBook },
  Settings: { glyph: Icons.settings, label: () => Labels.navigation.settings },
  UserManagement: {
    glyph: Icons.settings,
    label: () => Labels.navigation.userManagement,
    isVisible: ({ user }) => user !== undefined && UserInfoSyntax.canManageUsers(user),
  },
};

/** Icon and kind of content for each form. The menu shows the kind if an unsent form has no title. */
const formEntries: { readonly [N in RouteName]?: readonly [Icons, UnsentContentKind] } = {
  ContactAdd: [Icons.addressBook, 'contacts'],
  ContactSingle: [Icons.addressBook, 'contacts'],
  InviteUsers: [Icons.team, 'invitations'],
  NewEmail: [Icons.email, 'composers'],
  TaskAdd: [Icons.tasks, 'forms'],
  TaskEdit: [Icons.tasks, 'forms'],
  UserEdit: [Icons.team, 'names'],
};

/** The menu: the sections of the app, the unsent forms, and the state of the signed-in user. */
export const LeftPanel = PropsAndSignal<LeftPanel, LeftPanelEvent>()({
  displayName: 'LeftPanel',
  render: ({ props, send }) => {
    const { userId, user, avatarAvailable } = props;
    return (
      <View style={styles.panel}>
        <ScrollView role="navigation" style={Container.fill} contentContainerStyle={styles.menu}>
          {routeSections
            .filter((route) => entries[route].isVisible?.(props) ?? true)
            .map((route) => {
              const { glyph, label } = entries[route];
              const isHere = route === props.section;
              return (
                <MenuRow
                  key={route}
                  aria-current={isHere ? 'page' : undefined}
                  current={isHere}
                  glyph={glyph}
                  name={label()}
                  onPress={() => send({ __tpe: 'LeftPanelSelectionMade', route: { __tpe: route } })}
                />
              );
            })}
          {props.failedForms.map(([route, title]) => {
            const [glyph, kind] = formEntries[route.__tpe]!;
            return (
              <MenuRow
                key={JSON.stringify(route)}
                glyph={glyph}
                color={Colors.salmon}
                name={`${Labels.chat.notSent}: ${title || Labels.unsentContentKinds[kind]}`}
                onPress={() => send({ __tpe: 'LeftPanelSelectionMade', route })}
              />
            );
          })}
        </ScrollView>
        <BelowNotice>
          <AuxSelector
            userId={userId}
            name={user ? UserInfoSyntax.fullName(user) : Labels.chat.me}
            avatarAvailable={avatarAvailable}
            signal={send}
          />
        </BelowNotice>
      </View>
    );
  },
});

const styles = StyleSheet.create({
  panel: { flex: 1, borderRightWidth: Dimensions.space1, borderRightColor: Colors.grayDark },
  menu: { paddingVertical: Dimensions.space8 },
});
