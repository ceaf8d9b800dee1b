import { type ComponentProps, useRef, useState } from 'react';
import {
  ScrollView,
  type StyleProp,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';
import { Effect } from '../../../effect';
import type { Signal } from '../../framework/component';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { arrowSteps } from '../accessibility/arrowSteps';
import { TouchableOpacity, useBusy } from '../TouchableOpacity';
import { Backdrop } from './Backdrop';
import { Modal } from './Modal';

interface Props {
  readonly 'aria-label': string;
  readonly options: readonly string[];
  readonly onSelect: Signal<number>;
  readonly style?: StyleProp<ViewStyle>;
  /** The content of the button. */
  readonly children: ComponentProps<typeof TouchableOpacity>['children'];
}

interface KeyPress {
  readonly key: string;
  readonly target: { readonly click: () => void };
  readonly preventDefault: () => void;
}

/** A button that opens a menu, on the side of the button where there is more room. */
export const PopupMenu = ({ options, onSelect, style, children, 'aria-label': name }: Props) => {
  const { width, height } = useWindowDimensions();
  const button = useRef<ViewInstance>(null);
  const items = useRef<(ViewInstance | null)[]>([]);
  const focusedIndex = useRef(0);
  const [opened, setOpened] = useState(false);
  const [busy, trackAction] = useBusy();
  // After closing, the menu keeps its position and options while it fades out.
  const [menuPosition, setMenuPosition] = useState<ViewStyle>();
  const shownOptions = useRef(options);
  if (opened) shownOptions.current = options;

  const close = Effect.sync(() => setOpened(false));
  const open = Effect.sync(() => {
    focusedIndex.current = 0;
    button.current?.measureInWindow((x, y, w, h) => {
      setMenuPosition({
        ...(y < height / 2 ? { top: y + h, maxHeight: height - y - h } : { bottom: height - y, maxHeight: y }),
        ...(x < width / 2 ? { left: x } : { right: width - x - w }),
      });
      setOpened(true);
    });
  });
  const onKeyDown = (event: KeyPress) => {
    if (event.key === ' ') event.preventDefault(); // prevents the menu from scrolling
    const step = arrowSteps.get(event.key);
    if (!step) return;
    focusedIndex.current = (focusedIndex.current + step + options.length) % options.length;
    items.current[focusedIndex.current]?.focus();
  };
  // In browsers, Enter already presses the focused menu item, but Space does not.
  const onKeyUp = ({ key, target }: KeyPress) => {
    if (key === ' ') target.click();
  };

  return (
    <>
      <TouchableOpacity
        ref={button}
        aria-label={name}
        aria-expanded={opened}
        aria-busy={busy}
        onPress={() => open}
        style={style}
      >
        {children}
      </TouchableOpacity>
      <Modal aria-label={name} visible={opened} onRequestClose={() => close}>
        <Backdrop onPress={() => close} />
        <View role="menu" style={[styles.menu, menuPosition]} {...({ onKeyDown, onKeyUp } as object)}>
          <ScrollView>
            {shownOptions.current.map((option, index) => (
              <TouchableOpacity
                key={option}
                ref={(item) => {
                  items.current[index] = item;
                }}
                role="menuitem"
                onPress={() => Effect.andThen(close, trackAction(onSelect(index)))}
                style={styles.option}
              >
                <Text style={styles.text}>{option}</Text>
              </TouchableOpacity>
            ))}
          </ScrollView>
        </View>
      </Modal>
    </>
  );
};

const styles = StyleSheet.create({
  menu: {
    position: 'absolute',
    minWidth: 160,
    backgroundColor: Colors.white,
    borderRadius: Dimensions.space4,
    boxShadow: '0 2px 12px rgba(0, 0, 0, 0.3)',
  },
  option: {
    minHeight: Dimensions.minTouchSize,
    justifyContent: 'center',
    padding: Dimensions.space8,
    paddingHorizontal: Dimensions.space16,
  },
  text: { fontSize: FontSize.size16, color: Colors.black },
});
