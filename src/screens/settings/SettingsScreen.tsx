import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { change } from '../../core/change';
import { Effect, Semaphore } from '../../effect';
import { normalize, phoneNumberRules } from '../../messages/call/phoneNumbers';
import type { UserCallSetting, UserInfo } from '../../messages/user/UserInfo';
import { bugfenderDeviceId } from '../../platform/LoggerModule';
import { isAndroid } from '../../platform/Platform';
import { StateManager } from '../../services/StateManager';
import * as UserAuxTeamStateSyntax from '../../session/team/UserAuxTeamStateSyntax';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { runOrNotify } from '../../ui/components/runOrNotify';
import type { Self } from '../../ui/framework/component';
import { connectScreen, StateAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { GSMDialog } from './GSMDialog';

interface SettingsScreen {
  /** Undefined until the server has sent the profile. */
  readonly ownProfile?: UserInfo;
}
interface SettingsScreenState {
  /** Whether Android exempts the app from battery optimizations. Undefined on other platforms. */
  readonly batteryExemption?: boolean;
  readonly gsmDialogVisible: boolean;
  readonly remoteLogDeviceId?: string;
  readonly savingLock: Semaphore.Semaphore;
}
/** The user changed some of their call settings. */
interface SettingsChanged {
  readonly __tpe: 'SettingsChanged';
  readonly calls: Partial<UserCallSetting>;
}
/** The app failed to request an exemption from battery optimizations, or to check whether it was granted. */
interface PhoneFailed {
  readonly __tpe: 'PhoneFailed';
  readonly failure: Error;
}
type SettingsEvent = SettingsChanged | PhoneFailed;
type Settings = Self<SettingsScreen, SettingsEvent, SettingsScreenState, never>;

const saveCallSettings = ({ send }: Settings, calls: SettingsChanged['calls']) =>
  send({ __tpe: 'SettingsChanged', calls });

const setGsmCalling = (self: Settings, active: boolean) =>
  Effect.gen(function* () {
    const currentSetting = self.props.ownProfile?.calls.mobileGSM;
    if (currentSetting) return yield* saveCallSettings(self, { mobileGSM: { ...currentSetting, active } });
    yield* Effect.ignore(phoneNumberRules.load);
    const destination = normalize((yield* Effect.orElseSucceed(StateManager.readSimNumber, () => undefined)) ?? '');
    yield* destination
      ? saveCallSettings(self, { mobileGSM: { destination, active: true } })
      : self.modifyState((state) => ({ ...state, gsmDialogVisible: true }));
  });

/**
 * Asks the user to exempt the app from battery optimizations. Android does not report the user's decision, so the app
 * polls for a minute.
 */
const askForBatteryExemption = ({ modifyState, send }: Settings) =>
  Effect.gen(function* () {
    yield* StateManager.requestIgnoreBatteryOptimisations;
    for (let check = 0; check < 12; check++) {
      yield* Effect.sleep('5 seconds');
      if (yield* StateManager.isIgnoringBatteryOptimisations) {
        return yield* modifyState((state) => ({ ...state, batteryExemption: true }));
      }
    }
  }).pipe(Effect.catch((failure) => send({ __tpe: 'PhoneFailed', failure })));

/** The screen on which users change their own settings. */
const SettingsScreen = StateAndSignal<SettingsScreen, SettingsEvent>()({
  displayName: 'SettingsScreen',
  initialState: (): SettingsScreenState => ({ gsmDialogVisible: false, savingLock: Semaphore.makeUnsafe(1) }),
  onMount: ({ modifyState }) =>
    isAndroid
      ? Effect.gen(function* () {
          const batteryExemption = yield* StateManager.isIgnoringBatteryOptimisations;
          yield* modifyState((state) => ({ ...state, batteryExemption }));
          const remoteLogDeviceId = yield* Effect.orElseSucceed(bugfenderDeviceId, () => undefined);
          if (remoteLogDeviceId) yield* modifyState((state) => ({ ...state, remoteLogDeviceId }));
        })
      : Effect.void,
  render: (self) => {
    const { calls } = self.props.ownProfile ?? {};
    const { batteryExemption, gsmDialogVisible, remoteLogDeviceId, savingLock } = self.state;
    const gsmCalling = calls?.mobileGSM?.active === true;
    /** Ignores presses while a change is being saved, because the rows still show the old settings then. */
    const ignoreWhileSaving = savingLock.withPermitsIfAvailable(1);
    return (
      <View style={Container.screen}>
        <GSMDialog
          visible={gsmDialogVisible}
          signal={() => self.modifyState((state) => ({ ...state, gsmDialogVisible: false }))}
        />
        <ScrollView style={Container.fill}>
          {calls && (
            <FixedHeightContainer
              text={Labels.settings.callWaiting}
              checked={calls.callWaiting}
              signal={() => ignoreWhileSaving(saveCallSettings(self, { callWaiting: !calls.callWaiting }))}
            />
          )}
          {batteryExemption !== undefined && (
            <FixedHeightContainer
              text={Labels.settings.batteryOptimizationsOff}
              checked={batteryExemption}
              pressable={!batteryExemption}
              signal={() => askForBatteryExemption(self)}
            />
          )}
          {isAndroid && calls && (
            <FixedHeightContainer
              text={Labels.settings.gsmCalling}
              checked={gsmCalling}
              signal={() => ignoreWhileSaving(setGsmCalling(self, !gsmCalling))}
            />
          )}
        </ScrollView>
        {remoteLogDeviceId !== undefined && (
          <Text selectable style={styles.deviceId}>
            {Labels.settings.deviceId(remoteLogDeviceId)}
          </Text>
        )}
      </View>
    );
  },
});

export const settingsScreen: ScreenDefinition<'Settings'> = {
  screen: connectScreen(
    SettingsScreen,
    (_, { userAuxTeam }, userId) => {
      const ownProfile = UserAuxTeamStateSyntax.ownProfile(userAuxTeam, userId);
      return ownProfile ? { ownProfile } : {};
    },
    (_, session) => (event) =>
      runOrNotify(
        session,
        event.__tpe === 'PhoneFailed'
          ? Effect.fail(event.failure)
          : session.changeProfile(session.userId, (profile) =>
              change(profile, { calls: change(profile.calls, event.calls) }),
            ),
        Labels.notDone.settings,
        'Failed to save User',
      ),
  ),
  header: () => <TitleNavBar leading="menu" title={Labels.navigation.settings} />,
  openMode: 'Once',
};

const styles = StyleSheet.create({
  deviceId: { margin: Dimensions.standard, textAlign: 'center', color: Colors.grayDark },
});
