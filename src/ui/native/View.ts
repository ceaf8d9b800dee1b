import { View as HostView } from 'react-native';
import { withActions } from './withActions';

/** For those who need to know their size; any other takes the view of 'react-native'. */
export const View = withActions(HostView, 'onLayout');
