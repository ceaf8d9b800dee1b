import type { LegendListRef } from '@legendapp/list/react-native';
import { type RefObject, useRef } from 'react';
import { isAndroid, isBrowser } from '../../../platform/Platform';
import { getFocusedInput } from './listKeyboard';

interface LayoutEvent {
  readonly nativeEvent: { readonly layout: { readonly height: number } };
}

const isIphone = !isBrowser && !isAndroid;

/** Keeps the row that the user is editing in view, also when the list gets lower because the keyboard opens. */
export const useEditedRow = <Row>(list: RefObject<LegendListRef | null>, keyOf: (row: Row) => string) => {
  const height = useRef(0);
  const edited = useRef<{ readonly input: unknown; readonly key: string }>(undefined);

  const showEditedRow = () => {
    if (!edited.current || edited.current.input !== getFocusedInput()) return;
    const index = list.current?.getState().indexByKey(edited.current.key);
    if (index === undefined) return;
    list.current?.cancelScroll(); // otherwise each typed letter would make the list scroll to its end
    void list.current?.scrollIndexIntoView({ index, animated: isIphone });
  };

  return {
    onFocus: () => {
      const input = getFocusedInput();
      const { data, elementAtIndex } = list.current!.getState();
      const row: Row | undefined = input && data.find((_, index) => elementAtIndex(index)?.contains(input));
      edited.current = row && { input, key: keyOf(row) };
      showEditedRow();
    },
    onLayout: ({ nativeEvent: { layout } }: LayoutEvent) => {
      const isLower = layout.height < height.current;
      height.current = layout.height;
      if (!isLower) return;
      // An iPhone's list gets lower only gradually, and can scroll to its last row only afterwards.
      if (isIphone) setTimeout(showEditedRow, 300);
      else showEditedRow();
    },
  };
};
