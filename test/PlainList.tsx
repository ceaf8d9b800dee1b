import { type ReactNode, useState } from 'react';

const height = 48;

/** The simplest list that renders only its visible rows. Benchmarks compare the app's list with it. */
export const PlainList = <Row,>({
  rows,
  renderRow,
}: {
  readonly rows: readonly Row[];
  readonly renderRow: (row: Row) => ReactNode;
}) => {
  const [top, setTop] = useState(0);
  const first = Math.max(0, Math.floor(top / height) - 5);
  return (
    <div
      style={{ height: '100%', overflowY: 'auto' }}
      onScroll={({ currentTarget }) => setTop(currentTarget.scrollTop)}
    >
      <div style={{ height: rows.length * height, paddingTop: first * height, boxSizing: 'border-box' }}>
        {rows.slice(first, first + 25).map(renderRow)}
      </div>
    </div>
  );
};
