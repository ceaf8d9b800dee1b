import { useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { mount } from '../../../../test/mount';
import { loadingPages } from '../../../core/Pages';
import { useLastResults } from './useLastResults';

let shown: ReturnType<typeof useLastResults<string>> | undefined;
let change: (list: { readonly query: string; readonly isOutdated: boolean }) => void;
const List = () => {
  const [{ query, isOutdated }, setList] = useState({ query: 'all', isOutdated: true });
  change = setList;
  shown = useLastResults(isOutdated, loadingPages, query);
  return null;
};

test('keeps the old results while a new query loads, except in a list that has just been opened', () => {
  flushSync(() => mount(<List />));
  expect(shown).toMatchObject({ hidesOldRows: true, pages: loadingPages });
  flushSync(() => change({ query: 'all', isOutdated: false }));
  flushSync(() => change({ query: 'Eva', isOutdated: true }));
  expect(shown).toMatchObject({ hidesOldRows: false, shownQueryData: 'all' });
});
