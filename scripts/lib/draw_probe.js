// Runs in the page before the app, for the benchmarks: tells what React draws.
(() => {
  const PERFORMED_WORK = 1;
  const isComponent = (fiber) => typeof fiber.type === 'function' || typeof fiber.type?.render === 'function';

  /** The components under `fiber` that the last commit drew anew; with `all`, every one. */
  function componentsOf(fiber, all, found = []) {
    if (isComponent(fiber) && (all || fiber.flags & PERFORMED_WORK)) found.push(fiber);
    if (!all && fiber.child === fiber.alternate?.child) return found;
    for (let child = fiber.child; child; child = child.sibling) componentsOf(child, all, found);
    return found;
  }

  let tree;
  window.drawProbe = { onDrawn: () => {}, all: () => componentsOf(tree.current, true) };
  window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot(_renderer, root) {
      tree = root;
      window.drawProbe.onDrawn(componentsOf(root.current, false));
    },
  };
})();
//# sourceURL=draw_probe.js
