import { screen } from '@testing-library/react-native';

const TEXT_VIEWS = new Set(['Text', 'TextInput', 'RNSVGText', 'RNSVGTSpan']);

/** What a browser forgives and ends the app on a phone: a listener that is no function, and text outside a `Text`. */
export function nativeViewFaults(): string[] {
  const faults: string[] = [];
  type Node = typeof screen.UNSAFE_root;
  const walk = (node: Node, view: string) => {
    const own = typeof node.type === 'string' ? String(node.type) : null;
    for (const [name, value] of own ? Object.entries(node.props) : []) {
      if (
        /^on[A-Z]/.test(name) &&
        value &&
        typeof value !== 'function' &&
        typeof value !== 'boolean' &&
        name !== 'onTintColor'
      ) {
        faults.push(`${own} has ${name} that is no function`);
      }
    }
    for (const child of node.children) {
      if (typeof child !== 'string') walk(child, own ?? view);
      else if (child !== '' && !TEXT_VIEWS.has(own ?? view)) faults.push(`"${child}" stands in a ${own ?? view}`);
    }
  };
  walk(screen.UNSAFE_root, 'root');
  return faults;
}
