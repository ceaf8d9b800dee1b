import { type Ref, useState } from 'react';
import { WebView } from 'react-native-webview';
import type { HtmlFrameProps } from './htmlPage';

/** Least time between two replacements of a web view (ms). Some pages need more memory than the phone has. */
const minReplacementInterval = 10_000;

/** Shows an HTML page in a web view, and prevents it from opening any other page. */
export const HtmlFrame = ({ ref, page, scrolls, onMessage }: HtmlFrameProps) => {
  // When memory is short, phones end the process of a web view, which then stays blank until it is replaced.
  const [replacedAt, setReplacedAt] = useState(0);
  const replace = () => setReplacedAt((before) => (Date.now() < before + minReplacementInterval ? before : Date.now()));
  return (
    <WebView
      key={replacedAt}
      onRenderProcessGone={replace}
      onContentProcessDidTerminate={replace}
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
};
