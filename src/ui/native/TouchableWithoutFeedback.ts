import type { ComponentType } from 'react';
import { TouchableWithoutFeedback as HostTouchable, type TouchableWithoutFeedbackProps } from 'react-native';
import { withActions } from './withActions';

/** Phones ignore these properties here. The child must have them instead. */
type Ignored = 'role' | 'aria-label';

export const TouchableWithoutFeedback = withActions(
  HostTouchable as ComponentType<Omit<TouchableWithoutFeedbackProps, Ignored>>,
  'onPress',
);
