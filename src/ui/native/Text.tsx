import type { ComponentProps, ComponentType } from 'react';
import { Text as HostText, type TextProps } from 'react-native';
import { Effect } from '../../effect';
import type { Action } from '../framework/component';
import { withActions } from './withActions';

interface KeyPress {
  readonly key: string;
  readonly preventDefault: () => void;
  readonly stopPropagation: () => void;
}
interface Keys {
  readonly onKeyDown?: (event: KeyPress) => void;
}
const Host = withActions(HostText as ComponentType<TextProps & Keys>, 'onPress', 'onLayout', 'onKeyDown');

type Props = Omit<ComponentProps<typeof Host>, 'onPress' | 'onKeyDown'> & { readonly onPress?: () => Action };

/** For links within a text, and texts that need to know their size; any other takes the text of 'react-native'. */
export const Text = ({ onPress, ...props }: Props) =>
  onPress ? (
    <Host
      role="link"
      {...props}
      onPress={onPress}
      // Browsers follow only links with an address by key.
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return Effect.void;
        // Else it would also press the row in which the link stands.
        event.preventDefault();
        event.stopPropagation();
        return onPress();
      }}
    />
  ) : (
    <Host {...props} />
  );
