import { TouchableWithoutFeedback as HostTouchable } from 'react-native';
import { withActions } from './withActions';

export const TouchableWithoutFeedback = withActions(HostTouchable, 'onPress');
