// Counts rendered components. React reports each commit to the hook of its developer tools, even in production.

/** A node of React's internal tree, with the fields that are needed here. */
interface Fiber {
  readonly tag: number;
  readonly flags: number;
  readonly alternate: Fiber | null;
  readonly child: Fiber | null;
  readonly sibling: Fiber | null;
}
/** React's tags for function, class, `forwardRef` and `memo` components. */
const components = new Set([0, 1, 11, 14, 15]);
const performedWork = 1;

const count = (fiber: Fiber, before: Fiber | null): number => {
  let drawn = components.has(fiber.tag) && (fiber.flags & performedWork) !== 0 ? 1 : 0;
  if (before && fiber.child === before.child) return drawn; // React has reused the whole subtree
  for (let child = fiber.child; child; child = child.sibling) drawn += count(child, child.alternate);
  return drawn;
};

const hook = {
  supportsFiber: true,
  inject: () => 1,
  onCommitFiberRoot: (_: number, { current }: { readonly current: Fiber }) => {
    hook.renderCount += count(current, current.alternate);
  },
  onCommitFiberUnmount: () => {},
  onPostCommitFiberRoot: () => {},
  renderCount: 0,
};
Object.assign(globalThis, { __REACT_DEVTOOLS_GLOBAL_HOOK__: hook });

declare global {
  var __REACT_DEVTOOLS_GLOBAL_HOOK__: typeof hook;
}

export {};
