import { useEffect, useMemo, useRef, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { withActions } from '../withActions';
import { HtmlFrame } from './HtmlFrame';
import { type MessageTarget, makeHtmlPage, type PageImagePart, type PageMessage } from './htmlPage';

interface Props {
  /** The HTML as it was received. It need not be safe. */
  readonly html: string;
  /** The inline images as `data:` URLs, keyed by content id. More can be added later. */
  readonly images?: ReadonlyMap<string, string>;
  /** Fills the parent and scrolls, instead of growing to the height of the content. */
  readonly scrolls?: boolean;
  readonly style?: StyleProp<ViewStyle>;
  readonly onLink?: (url: string) => void;
  /** Called when the remote images have loaded or failed to load. Inline images may still be missing. */
  readonly onLoad?: () => void;
  /** Called if the view cannot become as tall as the page. */
  readonly onTooTall?: () => void;
}

const noImages = new Map<string, string>();
/**
 * Extra height for content that overflows the page. Also the height of the view until the page has reported its own,
 * because browsers suspend frames of height 0.
 */
const heightOffset = 15;

/** Maximum height of the view, because phones cannot draw endlessly tall ones. Longer pages scroll in their frame. */
const maxHeight = 20_000;

/** Maximum length of the messages to the page. Android copies each message several times and could run out of memory. */
const maxPartLength = 500_000;

const Host = ({ html, images = noImages, scrolls = false, style, onLink, onLoad, onTooTall }: Props) => {
  const page = useMemo(() => makeHtmlPage(html), [html]);
  const frame = useRef<MessageTarget>(null);
  /** Content ids of the images that were sent to the page. Undefined until the page can receive images. */
  const sentImages = useRef<Set<string>>(undefined);
  const sendImages = () => {
    for (const [id, address] of images) {
      if (!sentImages.current || sentImages.current.has(id)) continue;
      sentImages.current.add(id);
      for (let from = 0; from < address.length; from += maxPartLength) {
        const to = from + maxPartLength;
        const part: PageImagePart = [id, address.slice(from, to), to >= address.length];
        frame.current?.postMessage(JSON.stringify(part));
      }
    }
  };
  useEffect(sendImages);
  const [height, setHeight] = useState(heightOffset);
  const handleMessage = (text: string) => {
    const message: PageMessage = JSON.parse(text);
    if ('listens' in message) {
      sentImages.current = new Set();
      sendImages();
    } else if ('link' in message) onLink?.(message.link);
    else if ('loaded' in message) onLoad?.();
    else {
      setHeight(Math.min(maxHeight, Math.ceil(message.height) + heightOffset));
      if (message.height > maxHeight) onTooTall?.();
    }
  };
  return (
    <View style={[scrolls ? { flex: 1 } : { height }, style]}>
      <HtmlFrame ref={frame} page={page} scrolls={scrolls || height === maxHeight} onMessage={handleMessage} />
    </View>
  );
};

/** Shows the HTML of an e-mail without running scripts or opening links. A pressed link is passed to `onLink`. */
export const HtmlView = withActions(Host, 'onLink');
