import { type ReactNode, type Ref, useContext, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import {
  Animated,
  type GestureResponderEvent,
  Keyboard,
  PanResponder,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';
import { Effect } from '../../../effect';
import { isBrowser } from '../../../platform/Platform';
import { InteractiveContext, VisibleContext } from '../../framework/useSessionState';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { moveFocusInto } from '../accessibility/focus';
import { getAnimationDuration } from '../motion';
import { makeSwipeTracker } from '../touch/makeSwipeTracker';
import { withActions } from '../withActions';
import { Backdrop } from './Backdrop';
import { useBackButton } from './useBackButton';

/** Opens and closes a drawer through its `ref`. */
export interface DrawerControls {
  readonly open: Effect.Effect<void>;
  readonly close: Effect.Effect<void>;
}

interface Props {
  readonly ref?: Ref<DrawerControls>;
  readonly side: 'left' | 'right';
  /** `displace` pushes `children` aside, `overlay` covers them. */
  readonly type: 'displace' | 'overlay';
  readonly width: number;
  /** The panel's name for screen readers. */
  readonly 'aria-label': string;
  /** The content of the panel. */
  readonly content: ReactNode;
  readonly style?: StyleProp<ViewStyle>;
  readonly onOpen?: () => void;
  readonly onClose?: () => void;
  readonly children: ReactNode;
}

/** A swipe opens the drawer if it starts within this fraction of the screen's width from the drawer's edge. */
const panOpenMask = { displace: 0.3, overlay: 0.08 };

const Host = ({ ref, side, type, width, content, style, onOpen, onClose, children, 'aria-label': name }: Props) => {
  const outwardDirection = side === 'left' ? -1 : 1;
  const screenWidth = useWindowDimensions().width;
  const [open, setOpen] = useState(false);
  const [openness] = useState(() => new Animated.Value(0));
  const latestProps = { width, screenWidth, mask: panOpenMask[type], onOpen, onClose };
  const latest = useRef({ open: false, ...latestProps });
  Object.assign(latest.current, latestProps);

  const [{ setOpenTo, pan }] = useState(() => {
    const animateToState = () =>
      Animated.timing(openness, {
        toValue: latest.current.open ? 1 : 0,
        duration: getAnimationDuration(200),
        useNativeDriver: !isBrowser,
      }).start();
    const setOpenTo = (to: boolean) => {
      if (to === latest.current.open) return;
      latest.current.open = to;
      if (to && !isBrowser) Keyboard.dismiss(); // in browsers, the panel takes the focus, which closes the keyboard
      animateToState();
      setOpen(to);
      (to ? latest.current.onOpen : latest.current.onClose)?.();
    };
    const opennessAfterDrag = (dx: number) =>
      (latest.current.open ? 1 : 0) - (dx * outwardDirection) / latest.current.width;
    const swipe = makeSwipeTracker();
    const outwardDistance = (event: GestureResponderEvent) => swipe.distance(event) * outwardDirection;
    const pan = PanResponder.create({
      onStartShouldSetPanResponderCapture: swipe.begin,
      // An open drawer handles swipes before its content. A closed drawer gets only swipes that no list or tab handles.
      onMoveShouldSetPanResponderCapture: (event) => latest.current.open && outwardDistance(event) > 0,
      onMoveShouldSetPanResponder: (event) => {
        const { open, screenWidth, mask } = latest.current;
        const fromEdge = side === 'left' ? swipe.getStartX() : screenWidth - swipe.getStartX();
        return !open && outwardDistance(event) < 0 && fromEdge < screenWidth * mask;
      },
      onPanResponderMove: (_, { dx }) => openness.setValue(Math.max(0, Math.min(1, opennessAfterDrag(dx)))),
      onPanResponderRelease: (_, { dx, vx }) => {
        animateToState();
        setOpenTo(Math.abs(vx) > 0.3 ? vx * outwardDirection < 0 : opennessAfterDrag(dx) > 0.5);
      },
      onPanResponderTerminationRequest: () => false,
      onPanResponderTerminate: animateToState,
    });
    return { setOpenTo, pan };
  });

  useImperativeHandle(
    ref,
    () => ({
      open: Effect.sync(() => setOpenTo(true)),
      close: Effect.sync(() => setOpenTo(false)),
    }),
    [setOpenTo],
  );

  const inFront = useContext(InteractiveContext);
  const panel = useRef<ViewInstance>(null);
  useLayoutEffect(() => (open && panel.current ? moveFocusInto(panel.current) : undefined), [open]);
  useBackButton(open, () => setOpenTo(false));

  const slideBetween = (from: number, to: number) => ({
    transform: [{ translateX: openness.interpolate({ inputRange: [0, 1], outputRange: [from, to] }) }],
  });
  return (
    <View style={styles.all} {...pan.panHandlers}>
      <Animated.View
        aria-hidden={open}
        style={[styles.all, type === 'displace' && slideBetween(0, -outwardDirection * width)]}
        {...{ inert: open }}
      >
        <InteractiveContext value={inFront && !open}>{children}</InteractiveContext>
      </Animated.View>
      <Animated.View style={[styles.cover, type === 'overlay' && styles.shade, { opacity: openness }]}>
        {open && <Backdrop onPress={() => Effect.sync(() => setOpenTo(false))} />}
      </Animated.View>
      <Animated.View style={[styles.panel, { [side]: 0, width }, slideBetween(outwardDirection * width, 0)]}>
        <View
          ref={panel}
          role="dialog"
          aria-label={name}
          aria-modal={open}
          aria-hidden={!open}
          tabIndex={-1}
          style={[styles.all, Container.noFocusOutline, style]}
          {...{ inert: !open }}
        >
          <VisibleContext value={open}>{content}</VisibleContext>
        </View>
      </Animated.View>
    </View>
  );
};

/**
 * A panel that slides in from the edge of the screen. Opens by a swipe or through `ref`. Closes by a swipe, a press
 * outside the panel, Escape, the back button or through `ref`.
 */
export const Drawer = withActions(Host, 'onOpen', 'onClose');

const styles = StyleSheet.create({
  all: { flex: 1, overflow: 'hidden' },
  cover: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
  shade: { backgroundColor: Colors.backdrop },
  panel: { position: 'absolute', top: 0, bottom: 0 },
});
