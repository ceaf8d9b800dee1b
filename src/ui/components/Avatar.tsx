import { type ImageStyle, type StyleProp, StyleSheet } from 'react-native';
import type { UserId } from '../../messages/shared/Ids';
import { documentsDirectory } from '../../platform/Files';
import { Pure } from '../framework/kinds';
import { StoredImage } from '../native/StoredImage';
import { Container } from '../style/Container';

export interface Avatar {
  readonly userId: UserId;
  /** Whether the user's picture is stored on the device. */
  readonly hasImage: boolean;
  readonly style?: StyleProp<ImageStyle>;
}

/** The round picture of a user, or a placeholder. */
export const Avatar = Pure<Avatar>()({
  displayName: 'Avatar',
  render: ({ props: { userId, hasImage, style } }) => (
    <StoredImage
      path={hasImage ? `${documentsDirectory}/avatars/${userId}.png` : undefined}
      style={[Container.avatar, styles.round, style]}
    />
  ),
});

const styles = StyleSheet.create({ round: { borderRadius: '50%' } });
