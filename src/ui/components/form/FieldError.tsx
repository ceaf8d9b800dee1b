import { type StyleProp, Text, type TextStyle } from 'react-native';
import { useLiveAnnouncement } from '../../native/accessibility/useLiveAnnouncement';
import { Container } from '../../style/Container';

interface Props {
  readonly children: string | false | undefined;
  readonly style?: StyleProp<TextStyle>;
}

/** The error message below a form field. Screen readers announce it. Keeps its space free while there is no message. */
export const FieldError = ({ children: message, style }: Props) => {
  useLiveAnnouncement(message);
  return (
    <Text aria-live="polite" style={[Container.fieldError, style]}>
      {message}
    </Text>
  );
};
