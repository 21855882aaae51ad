/**
 * Has what is taken out of its place in the page lose the focus in the ordinary way before it goes: by `change`, `blur`
 * and `focusout`, with which fields enter what people have typed. Chromium does so by itself. Other browsers take the
 * focus without a word, and what was typed is lost.
 */
import { AgentUtils } from '../base/agent-utils';

/** Whether an operation on a node takes the focused element out of its place. */
type TakesAway = (focused: Element, node: Node, given: unknown[]) => boolean;

const isGiven: TakesAway = (focused, _, given) =>
  given.some((other) => other instanceof Node && other.contains(focused));
const isFirstGiven: TakesAway = (focused, node, [first]) => isGiven(focused, node, [first]);
const isHereOrGiven: TakesAway = (focused, node, given) => isGiven(focused, node, [node, ...given]);
const isInsideOrGiven: TakesAway = (focused, node, given) =>
  node === focused ? isGiven(focused, node, given) : isHereOrGiven(focused, node, given);

/** What the toolkit and the libraries below it change pages with. */
const OPERATIONS: Record<string, TakesAway> = {
  after: isGiven,
  append: isGiven,
  appendChild: isGiven,
  before: isGiven,
  innerHTML: isInsideOrGiven,
  insertBefore: isFirstGiven,
  prepend: isGiven,
  remove: isHereOrGiven,
  removeChild: isGiven,
  replaceChild: isGiven,
  replaceChildren: isInsideOrGiven,
  replaceWith: isHereOrGiven,
  textContent: isInsideOrGiven,
};

type Operation = (this: Node, ...given: unknown[]) => unknown;

function endFocusBefore(operation: Operation, takesAway: TakesAway): Operation {
  return function (...given) {
    const { activeElement, body } = document;
    const isLeaving = activeElement && activeElement !== body && takesAway(activeElement, this, given);
    if (isLeaving) (activeElement as HTMLElement).blur();
    return operation.apply(this, given);
  };
}

function isChromium(): boolean {
  const { browser, os } = AgentUtils.getAgentInfo();
  const { CHROME, EDGE_CHROMIUM } = AgentUtils.BROWSER;
  // On iPhones all browsers are Safari inside.
  return os !== AgentUtils.OS.IOS && (browser === CHROME || browser === EDGE_CHROMIUM);
}

/** Whether the browser itself tells of a focus that goes with its element. It can't be tried while the page has none. */
export const isFocusLossTold = isChromium();

if (!isFocusLossTold) {
  for (const { prototype } of [Node, Element, CharacterData, DocumentFragment]) {
    for (const [name, takesAway] of Object.entries(OPERATIONS)) {
      const property = Object.getOwnPropertyDescriptor(prototype, name);
      if (!property) continue;
      const kind = property.set ? 'set' : 'value';
      const operation = endFocusBefore(property[kind], takesAway);
      Object.defineProperty(prototype, name, { ...property, [kind]: operation });
    }
  }
}
