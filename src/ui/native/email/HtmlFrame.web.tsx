import { useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { Labels } from '../../labels/Labels';
import { useLatest } from '../useLatest';
import type { HtmlFrameProps } from './htmlPage';

/** Shows an HTML page in a sandbox: it can neither open new windows nor access the app's data. */
export const HtmlFrame = ({ ref, page, scrolls, onMessage }: HtmlFrameProps) => {
  const frame = useRef<HTMLIFrameElement>(null);
  useImperativeHandle(ref, () => ({ postMessage: (text) => frame.current?.contentWindow?.postMessage(text, '*') }), []);
  const latestOnMessage = useLatest(onMessage);
  useLayoutEffect(() => {
    const listener = ({ source, data }: MessageEvent) => {
      if (source === frame.current?.contentWindow) latestOnMessage.current(data);
    };
    window.addEventListener('message', listener);
    return () => window.removeEventListener('message', listener);
  }, [latestOnMessage]);
  return (
    <iframe
      ref={frame}
      title={Labels.contact.email}
      srcDoc={page}
      sandbox="allow-scripts"
      scrolling={scrolls ? 'auto' : 'no'}
      style={{ border: 0, width: '100%', height: '100%' }}
    />
  );
};
