import { View } from 'react-native';
import { Effect } from '../../effect';
import * as CallingStateSyntax from '../../session/CallingStateSyntax';
import { CounterDrawerButton, MainScreenNavBar, NavBarStyle } from '../../ui/components/MainScreenNavBar';
import { type ScreenRows, stayHere } from '../../ui/framework/ScreenRow';
import { CallPage } from './CallScreen';

export const callRows: ScreenRows = {
  Call: {
    prepare: ({ leg }, { state }) =>
      Effect.suspend(() => (CallingStateSyntax.callOf(state.now().calling, leg) ? Effect.void : stayHere)),
    screen: CallPage,
    header: () => (
      <MainScreenNavBar leading="back">
        <View style={NavBarStyle.titleBox} />
        <CounterDrawerButton />
      </MainScreenNavBar>
    ),
  },
};
