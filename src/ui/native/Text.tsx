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

/** Text that can be a link or can report its size. For all other text, use `Text` from 'react-native'. */
export const Text = ({ onPress, ...props }: Props) =>
  onPress ? (
    <Host
      role="link"
      {...props}
      onPress={onPress}
      // Browsers ignore the Enter key on a link without `href`.
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return Effect.void;
        // Otherwise Enter would also press the row that contains the link.
        event.preventDefault();
        event.stopPropagation();
        return onPress();
      }}
    />
  ) : (
    <Host {...props} />
  );
