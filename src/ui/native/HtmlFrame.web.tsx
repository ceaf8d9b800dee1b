import { useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { Labels } from '../labels/Labels';
import type { PageFrame } from './htmlPage';
import { useLatest } from './useLatest';

/** Shows an HTML page in a sandbox: it can neither open other pages nor access the app's data. */
export const HtmlFrame = ({ ref, page, scrolls, onMessage }: PageFrame) => {
  const frame = useRef<HTMLIFrameElement>(null);
  useImperativeHandle(ref, () => ({ postMessage: (text) => frame.current?.contentWindow?.postMessage(text, '*') }), []);
  const hear = useLatest(onMessage);
  useLayoutEffect(() => {
    const listener = ({ source, data }: MessageEvent) => {
      if (source === frame.current?.contentWindow) hear.current(data);
    };
    window.addEventListener('message', listener);
    return () => window.removeEventListener('message', listener);
  }, [hear]);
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
