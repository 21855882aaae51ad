/** The slots in the views of composites, where the children stand that the page has given the elements. */
import ko, { type BindingContext } from 'knockout';
import { SLOTTED_INTO, SUBTREE_HIDDEN_CLASS } from 'zqs/zqattributes';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { services } from 'zqs/zqservices';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import { replaceWithVirtualElement, toBindingExpression } from './binding-elements';
import { FallbackContent } from './fallback-content';
import { getRuns, getSlotName } from './zqbindslots';

declare global {
  interface TorvikBindingElements {
    /**
     * In the view of a composite: the place of the children that the page puts into a slot of the composite. What it
     * holds itself shows while there are none.
     */
    'zq-bind-slot': {
      props: {
        /** The slot. Default: the one without a name. */
        name?: string;
      };
    };
  }
}

/** The binding context of a view, which carries what waits for a slot. */
export interface ViewContext extends BindingContext {
  __zq_nodestorage?: Element;
}

type SlotChild = Node & { [SLOTTED_INTO]?: Element };

const STORAGE_BINDING = '_zqNodeStorage_';

/** The positions of the slots that a view has at the time, with the slots' names, by the storage of the view. */
const slotPositions = new WeakMap<Element, Map<Comment, string>>();

/** By the positions of the slots for which views have some. */
const fallbacks = new WeakMap<Node, FallbackContent>();

/** @param parent an element, or the comment that starts a virtual one */
function getChildRuns(parent: Node): SlotChild[][] {
  return getRuns(ko.virtualElements.childNodes(parent) as ChildNode[]);
}

/**
 * The comments that end the slots, by the slots' positions. The library can't find them while it inserts the comments of
 * a binding there, one after the other.
 */
const slotEnds = new WeakMap<Node, Node | null>();

function getStorage(element: Element): Element {
  return element.querySelector(`:scope > [data-bind="${STORAGE_BINDING}"]`) as Element;
}

function findPosition(storage: Element, name: string): Comment | undefined {
  return [...(slotPositions.get(storage) ?? [])].find(([, slotName]) => slotName === name)?.[0];
}

/** Whether nodes that belong together show something: those of a binding, or a single one but for white space. */
function isContent(run: Node[]): boolean {
  return run.length > 1 || CustomElementUtils.isSlotable(run[0]);
}

/** Puts what waits for a slot there. Answers whether it shows anything. */
function fillSlot(storage: Element, name: string, position: Comment): boolean {
  const runs = getChildRuns(storage).filter((run) => getSlotName(run) === name);
  const isFilled = runs.some(isContent);
  fallbacks.get(position)?.show(!isFilled);
  const nodes = runs.flat();
  // Past the operation of the composite.
  position.after(...nodes);
  for (const node of nodes) {
    if (node instanceof Element) services.components?.subtreeShown(node);
  }
  return isFilled;
}

/** What each storage is copied from. */
const emptyStorage = document.createElement('div');
emptyStorage.className = SUBTREE_HIDDEN_CLASS;
emptyStorage.setAttribute('data-bind', STORAGE_BINDING);
emptyStorage.style.display = 'none';

/** Takes the element's children for the slots of its view into a hidden storage. */
export function storeSlotChildren(element: Element): Element {
  const storage = emptyStorage.cloneNode() as Element;
  slotPositions.set(storage, new Map());
  if (element.hasChildNodes()) fillStorage(storage, element);
  return storage;
}

/** A virtual-DOM tree may write into any text later, and finds the places of new children by their neighbours. */
function fillStorage(storage: Element, element: Element): void {
  const isBoundPage = CustomElementUtils.getElementState(element)?.getBindingProviderType() === 'observable';
  const runs = getChildRuns(element).filter((run) => !isBoundPage || isContent(run));
  for (const [child] of runs) {
    // A child that comes through the slot of an outer composite remains that one's.
    if (!child[SLOTTED_INTO]?.contains(element)) child[SLOTTED_INTO] = element;
  }
  storage.append(...runs.flat());
  services.components?.subtreeHidden(storage);
}

/** Ends the bindings of a view. That brings what stands in its slots to the storage, bound as it is. */
export function endView(element: Element): void {
  const storage = getStorage(element);
  for (const node of [...element.childNodes]) {
    if (node !== storage && node.parentNode === element) ko.cleanNode(node as Element);
  }
}

/** The reverse. The end of the view's bindings has brought all that stood in its slots back to the storage. */
export function restoreSlotChildren(element: Element): void {
  element.replaceChildren(...getStorage(element).childNodes);
}

/** Whether a node that is inserted there is a child for a slot, and no part of the view. */
export function isSlotChange(element: Element, reference: SlotChild | null): boolean {
  const positions = slotPositions.get(getStorage(element));
  // While the view is being renewed, the element's children are its own.
  if (!positions) return false;
  if (!reference || reference[SLOTTED_INTO] === element) return true;
  return [...positions.keys()].some((position) => isBehind(reference, position));
}

/**
 * Whether a node is the next behind a slot. The virtual-DOM library takes no notice of comments between them, before
 * which the view's own bindings insert what they show.
 */
function isBehind(node: Node, position: Node): boolean {
  let next = slotEnds.get(position) ?? null;
  if (node instanceof Comment) return node === next;
  while (next !== node && next instanceof Comment) next = next.nextSibling;
  return next === node;
}

/** Puts a child into its slot: before the reference where that is there too, else at the end. */
export function insertSlotChild(element: Element, child: SlotChild, reference: SlotChild | null): void {
  child[SLOTTED_INTO] = element;
  const storage = getStorage(element);
  const position = findPosition(storage, getSlotName([child]));
  if (position && isContent([child])) fallbacks.get(position)?.show(false);
  const siblings: SlotChild[] = position ? ko.virtualElements.childNodes(position) : [...storage.childNodes];
  const end = (position && slotEnds.get(position)) ?? null;
  const place = reference && siblings.includes(reference) ? reference : end;
  Node.prototype.insertBefore.call(end?.parentNode ?? storage, child, place);
  if (!(child instanceof Element)) return;
  if (position) services.components?.subtreeShown(child);
  else services.components?.subtreeHidden(child);
}

/** Shows what the view itself has for a slot when no child shows anything there any more, and hides it otherwise. */
export function updateFallbacks(element: Element): void {
  for (const position of slotPositions.get(getStorage(element))?.keys() ?? []) {
    const content = fallbacks.get(position);
    content?.show(!getChildRuns(position).some((run) => SLOTTED_INTO in run[0] && isContent(run)));
  }
}

export class SlotUtils {
  /** Brings slotted children back to their storage, with their bindings, before their slot goes away. */
  static cleanup(element: Node, context: ViewContext): void {
    const storage = context.__zq_nodestorage;
    if (!storage) return;
    const runs = getChildRuns(element).filter(([child]) => SLOTTED_INTO in child);
    storage.append(...runs.flat());
    for (const node of runs.flat()) {
      if (node instanceof Element) services.components?.subtreeHidden(node);
    }
  }
}

/** What waits in the storage is bound where it comes from. */
ko.bindingHandlers[STORAGE_BINDING] = {
  init: () => ({ controlsDescendantBindings: true }),
};

/** `zq-bind-slot` is the place of a slot's children in a view. What it holds itself shows while there are none. */
BindingProviderImpl.addPreprocessor('zq-bind-slot', (element) =>
  replaceWithVirtualElement(
    element,
    `_zqBindSlot_:${toBindingExpression(element.getAttribute('name') ?? '')}`,
  ),
);

ko.virtualElements.allowedBindings._zqBindSlot_ = true;
ko.bindingHandlers._zqBindSlot_ = {
  init(position: Comment, valueAccessor, _allBindings, _viewModel, context: ViewContext) {
    const storage = context.__zq_nodestorage;
    if (!storage) return undefined;
    const name = ko.unwrap(valueAccessor());
    slotEnds.set(position, (ko.virtualElements.childNodes(position).at(-1) ?? position).nextSibling);
    if (ko.virtualElements.firstChild(position))
      fallbacks.set(position, new FallbackContent(position, context));
    const isFilled = fillSlot(storage, name, position);
    const positions = slotPositions.get(storage);
    positions?.set(position, name);
    ko.utils.domNodeDisposal.addDisposeCallback(position, () => {
      positions?.delete(position);
      SlotUtils.cleanup(position, context);
      // Another part of the view may have come with the same slot just before this one goes.
      const nextPosition = findPosition(storage, name);
      if (nextPosition) fillSlot(storage, name, nextPosition);
    });
    return isFilled ? { controlsDescendantBindings: true } : undefined;
  },
};
