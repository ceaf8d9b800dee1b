import type { Ref } from 'react';
import { WebView } from 'react-native-webview';

export interface PageControls {
  readonly postMessage: (text: string) => void;
}
interface Props {
  readonly ref: Ref<PageControls>;
  readonly page: string;
  readonly scrolls: boolean;
  readonly onMessage: (text: string) => void;
}

/** Shows a page that cannot leave. */
export const HtmlFrame = ({ ref, page, scrolls, onMessage }: Props) => (
  <WebView
    ref={ref as Ref<WebView>}
    source={{ html: page }}
    scrollEnabled={scrolls}
    onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
    // What is not listed here would open in the system without a question.
    originWhitelist={['*']}
    onShouldStartLoadWithRequest={({ url }) => url === 'about:blank'}
    setSupportMultipleWindows={false}
  />
);
