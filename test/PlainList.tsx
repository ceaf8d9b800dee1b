import { type ReactNode, useState } from 'react';

const height = 48;

/** A long list as somebody would write it who needs nothing else: all rows are equally high, and only those near are drawn. */
export const PlainList = <Row,>({
  rows,
  draw,
}: {
  readonly rows: readonly Row[];
  readonly draw: (row: Row) => ReactNode;
}) => {
  const [top, setTop] = useState(0);
  const first = Math.max(0, Math.floor(top / height) - 5);
  return (
    <div
      style={{ height: '100%', overflowY: 'auto' }}
      onScroll={({ currentTarget }) => setTop(currentTarget.scrollTop)}
    >
      <div style={{ height: rows.length * height, paddingTop: first * height, boxSizing: 'border-box' }}>
        {rows.slice(first, first + 25).map(draw)}
      </div>
    </div>
  );
};
