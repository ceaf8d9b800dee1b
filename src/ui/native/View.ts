import { View as HostView } from 'react-native';
import { withActions } from './withActions';

/** A view that reports its size through `onLayout`. For all other views, use `View` from 'react-native'. */
export const View = withActions(HostView, 'onLayout');
