import type { ComponentProps, ComponentType } from 'react';
import { Text as HostText, type TextProps } from 'react-native';
import { Effect } from '../../effect';
import type { Action } from '../framework/component';
import { withActions } from './withActions';

interface Keys {
  readonly onKeyDown?: (event: { readonly key: string }) => void;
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
      onKeyDown={({ key }) => (key === 'Enter' ? onPress() : Effect.void)}
    />
  ) : (
    <Host {...props} />
  );
