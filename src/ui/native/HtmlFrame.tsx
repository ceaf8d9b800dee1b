import type { Ref } from 'react';
import { WebView } from 'react-native-webview';
import type { HtmlFrameProps } from './htmlPage';

/** Shows an HTML page in a web view, and prevents it from opening any other page. */
export const HtmlFrame = ({ ref, page, scrolls, onMessage }: HtmlFrameProps) => (
  <WebView
    ref={ref as Ref<WebView>}
    source={{ html: page }}
    scrollEnabled={scrolls}
    onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
    // URLs outside this list would open in another app, without a call to `onShouldStartLoadWithRequest`.
    originWhitelist={['*']}
    onShouldStartLoadWithRequest={({ url }) => url === 'about:blank'}
    setSupportMultipleWindows={false}
  />
);
