import { WebView } from 'react-native-webview';

interface Props {
  readonly page: string;
  readonly scrolls: boolean;
  readonly onMessage: (text: string) => void;
}

/** Shows a page that cannot leave. */
export const HtmlFrame = ({ page, scrolls, onMessage }: Props) => (
  <WebView
    source={{ html: page }}
    scrollEnabled={scrolls}
    onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
    // What is not listed here would open in the system without a question.
    originWhitelist={['*']}
    onShouldStartLoadWithRequest={({ url }) => url === 'about:blank'}
    setSupportMultipleWindows={false}
  />
);
