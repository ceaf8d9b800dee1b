import type { LegendListRef } from '@legendapp/list/react-native';
import { type RefObject, useRef } from 'react';
import { isAndroid, isBrowser } from '../../platform/Platform';
import { Dimensions } from '../style/Dimensions';
import { getFocusedInput } from './listKeyboard';

interface Options<Row> {
  readonly keyOf: (row: Row) => string;
  /** False until the list has scrolled to its end for the first time. */
  readonly isPositioned: boolean;
  readonly isFollowingEnd: boolean;
  /** Whether there is a button below the rows that scrolls to new ones. */
  readonly isNewBelow: boolean;
}

interface ScrollEvent {
  readonly nativeEvent: { readonly contentOffset: { readonly y: number } };
}
interface LayoutEvent {
  readonly nativeEvent: { readonly layout: { readonly width: number; readonly height: number } };
}

const isIphone = !isBrowser && !isAndroid;

/**
 * Keeps the rows at the bottom in place when the height of the list changes, for example because the keyboard opens.
 * Otherwise the rows at the top would stay, and others would appear above the input. If the keyboard opens because the
 * user edits a row, the list shows this row instead.
 */
export const useBottomAnchor = <Row>(
  list: RefObject<LegendListRef | null>,
  { keyOf, isPositioned, isFollowingEnd, isNewBelow }: Options<Row>,
) => {
  const last = useRef({ width: 0, height: 0, offset: 0, scrolledAt: 0, hasShownEditedRow: false });
  const edited = useRef<{ readonly input: unknown; readonly key: string }>(undefined);

  const showEditedRow = () => {
    if (!edited.current || edited.current.input !== getFocusedInput()) return false;
    const index = list.current?.getState().indexByKey(edited.current.key);
    if (index === undefined) return false;
    list.current?.cancelScroll(); // otherwise each typed letter would make the list scroll to its end
    void list.current?.scrollIndexIntoView({ index, animated: isIphone });
    return true;
  };

  return {
    // On iPhones, the list must scroll further than its rows reach, because it gets lower only gradually.
    ...(isIphone ? { scrollToOverflowEnabled: true } : {}),
    onFocus: () => {
      const input = getFocusedInput();
      const { data, elementAtIndex } = list.current!.getState();
      const row: Row | undefined = input && data.find((_, index) => elementAtIndex(index)?.contains(input));
      edited.current = row && { input, key: keyOf(row) };
      showEditedRow();
    },
    onScroll: ({ nativeEvent }: ScrollEvent) => {
      last.current.offset = nativeEvent.contentOffset.y;
      last.current.scrolledAt = Date.now();
    },
    onLayout: ({ nativeEvent: { layout } }: LayoutEvent) => {
      const before = { ...last.current };
      // The button covers rows. It should not move them.
      const height = layout.height + (isNewBelow ? Dimensions.minTouchSize : 0);
      const change = before.height - height;
      Object.assign(last.current, { width: layout.width, height });
      if (!isPositioned || change === 0) return;

      last.current.hasShownEditedRow = change > 0 && showEditedRow();
      // When the phone is turned, texts wrap differently. The list then keeps the rows at the top by itself.
      if (layout.width !== before.width) return;
      if (change > 0 ? last.current.hasShownEditedRow : before.hasShownEditedRow) return;
      // Users can drag an iPhone's keyboard away. The list may still be moving then.
      if (isIphone && change < 0 && Date.now() - before.scrolledAt < 100) return;

      // An iPhone's keyboard moves the input gradually, and the rows should move with it.
      if (!isFollowingEnd) void list.current?.scrollToOffset({ offset: before.offset + change, animated: isIphone });
      else if (isIphone) void list.current?.scrollToEnd({ animated: true });
    },
  };
};
