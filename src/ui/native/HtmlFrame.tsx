import type { Ref } from 'react';
import { WebView } from 'react-native-webview';
import type { PageFrame } from './htmlPage';

/** Shows a page that cannot leave. */
export const HtmlFrame = ({ ref, page, scrolls, onMessage }: PageFrame) => (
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
