import { useEffect, useMemo, useRef, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { HtmlFrame } from './HtmlFrame';
import { htmlPage, type PageControls, type PageImage, type PageMessage } from './htmlPage';
import { withActions } from './withActions';

interface Props {
  /** As it was received. */
  readonly html: string;
  /** `data:` addresses of the inline images, as `Files` gives them, by content id. More can come later. */
  readonly images?: ReadonlyMap<string, string>;
  /** Fills its parent and scrolls, in place of being as tall as its content. */
  readonly scrolls?: boolean;
  readonly style?: StyleProp<ViewStyle>;
  readonly onLink?: (url: string) => void;
  /** All pictures are there that the page loads by itself. */
  readonly onLoad?: () => void;
}

const none = new Map<string, string>();
/** Below the content, for what stands out of its box. Before the content is measured too: browsers let empty frames sleep. */
const heightOffset = 15;

/** A longer page scrolls in its frame: no phone draws a view of any height. */
const tallest = 20_000;

const Host = ({ html, images = none, scrolls = false, style, onLink, onLoad }: Props) => {
  const page = useMemo(() => htmlPage(html), [html]);
  const frame = useRef<PageControls>(null);
  /** The images that the page has. Absent until it listens. */
  const told = useRef<Set<string>>(undefined);
  const tellImages = () => {
    for (const [id, address] of images) {
      if (!told.current || told.current.has(id)) continue;
      told.current.add(id);
      frame.current?.postMessage(JSON.stringify([id, address] satisfies PageImage));
    }
  };
  useEffect(tellImages);
  const [height, setHeight] = useState(heightOffset);
  const hear = (text: string) => {
    const message: PageMessage = JSON.parse(text);
    if ('listens' in message) {
      told.current = new Set();
      tellImages();
    } else if ('link' in message) onLink?.(message.link);
    else if ('loaded' in message) onLoad?.();
    else setHeight(Math.min(tallest, Math.ceil(message.height) + heightOffset));
  };
  return (
    <View style={[scrolls ? { flex: 1 } : { height }, style]}>
      <HtmlFrame ref={frame} page={page} scrolls={scrolls || height === tallest} onMessage={hear} />
    </View>
  );
};

/** An e-mail's HTML. It runs nothing and leads nowhere: a pressed link only tells its address. */
export const HtmlView = withActions(Host, 'onLink');
