/**
 * Elements that show content move it into parts of their own, where a binding such as `foreach` on the element would lose
 * it, and some hand values down to it. So the binding goes to virtual elements around the content, which move along.
 */
import ko, { type BindingAccessors, type BindingContext } from 'knockout';
import { getMetadata, isComposite } from 'zqs/zqcustomelement-registry';
import {
  type BindingProviderMarks,
  CACHED_BINDING_PROVIDER,
  CustomElementUtils,
} from 'zqs/zqcustomelement-utils';
import { HtmlUtils } from 'zqs/zqhtmlutils';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import { getRuns, getSlotName, keepSlotName } from './zqbindslots';

/** The bindings that fill an element, mostly again and again. What they make it of stands in the element. */
const FILLING = ['text', 'html', 'if', 'ifnot', 'with', 'foreach', 'using', 'let'];

/** Until they are cleaned. */
const filled = new WeakSet<Node>();

BindingProviderImpl.addPostprocessor({
  getBindingAccessors(node, _context, accessors) {
    if (!accessors || !(filled.has(node) || isBoundApart(node))) return accessors;
    if (!Object.keys(accessors).some((name) => isFilling(name, accessors, node))) return accessors;
    const [own, content]: BindingAccessors[] = [{}, {}];
    for (const [name, accessor] of Object.entries(accessors)) {
      // Those without a handler, such as `as`, are options of the others.
      const isForContent = isFilling(name, accessors, node) || !ko.getBindingHandler(name);
      if (isForContent) content[name === 'html' ? '_zqHtml_' : name] = accessor;
      else own[name] = accessor;
    }
    return { ...own, _zqContent_: () => content };
  },
});

function isFilling(name: string, accessors: BindingAccessors, node: Node): boolean {
  if (FILLING.includes(name)) return true;
  if (name === 'template' && 'foreach' in Object(accessors.template())) return true;
  return ['template', 'component'].includes(name) && hasOneSlot(node as Element);
}

/** Elsewhere, a component or a template that isn't repeated may bring nodes for several slots. */
function hasOneSlot({ localName }: Element): boolean {
  const { slots = {} } = getMetadata(localName) ?? {};
  return '' in slots && Object.keys(slots).every((name) => ['', 'contextMenu'].includes(name));
}

/** Elements without a slot for content make something else of it, or throw it out. Views tell of their slots themselves. */
function hasContentSlot({ localName }: Element): boolean {
  const { slots = {}, extension } = getMetadata(localName) ?? {};
  return isComposite(localName) || ('' in slots && !extension?._KEEPS_SLOTS);
}

function isBoundApart(node: Node): boolean {
  if (!(node instanceof Element) || !hasContentSlot(node)) return false;
  return !CustomElementUtils.getElementBridge(node)?._takesInChildren();
}

/** @param context that of the children */
export function bindContent(
  element: Element,
  getContent: () => BindingAccessors,
  context: BindingContext,
): void {
  filled.add(element);
  ko.utils.domNodeDisposal.addDisposeCallback(element, () => filled.delete(element));
  // Text and markup take the place of everything.
  if ('text' in getContent()) element.replaceChildren();
  else if ('_zqHtml_' in getContent()) {
    element.replaceChildren();
    bindMarkup(element, getContent, context);
    return;
  }
  for (const nodes of getSlotGroups(element)) {
    const start = surround(element, nodes);
    const child = nodes.find((node) => node instanceof Element);
    if (child) keepSlotName(child, start);
    ko.applyBindingAccessorsToNode(start, getContent, context);
  }
}

/** Makes a virtual element around child nodes, or at the end. */
function surround(element: Element, nodes: ChildNode[]): Node {
  const [start, end] = [document.createComment('ko'), document.createComment('/ko')];
  if (nodes.length > 0) nodes[0].before(start);
  else element.append(start);
  (nodes.at(-1) ?? start).after(end);
  return start;
}

/** Neighbours that go to the same slot. White space stays with what is before it. */
function getSlotGroups(element: Element): ChildNode[][] {
  const groups: ChildNode[][] = [[]];
  let slot: string | undefined;
  for (const run of getRuns(element.childNodes)) {
    if (run.some(CustomElementUtils.isSlotable)) {
      const name = getSlotName(run);
      if (name !== (slot ?? name)) groups.push([]);
      slot = name;
    }
    groups[groups.length - 1].push(...run);
  }
  return groups;
}

const HAS_BINDINGS = /\sdata-bind\s*=|=\s*["']?\s*(\[\[|\{\{)|<!--\s*ko\s/;

/** Each slot that the markup names at first has a place of its own. What comes for others later stays with the rest. */
function bindMarkup(element: Element, getContent: () => BindingAccessors, context: BindingContext): void {
  const read = () => {
    const markup = String(ko.unwrap(getContent()._zqHtml_()) ?? '');
    const nodes: (Node & BindingProviderMarks)[] = HtmlUtils.stringToNodeArray(markup);
    // Only a page that has written bindings there binds markup. Without, the toolkit's elements would wait for ever.
    if (!HAS_BINDINGS.test(markup)) for (const node of nodes) node[CACHED_BINDING_PROVIDER] = 'none';
    return nodes;
  };
  const places = new Map<string, Element | undefined>([['', undefined]]);
  for (const node of read()) if (node instanceof Element && node.slot) places.set(node.slot, node);
  for (const [slot, child] of places) {
    const isHere = (node: Node) => {
      const name = getSlotName([node]);
      return slot === (places.has(name) ? name : '');
    };
    const start = surround(element, []);
    keepSlotName(child, start);
    const getPart = () => ({ ...getContent(), _zqHtml_: () => read().filter(isHere) });
    ko.applyBindingAccessorsToNode(start, getPart, context);
  }
}

/** The library's own `html` knows only elements. */
ko.virtualElements.allowedBindings._zqHtml_ = true;
ko.bindingHandlers._zqHtml_ = {
  init: () => ({ controlsDescendantBindings: true }),
  update: (position: Node, getNodes) => ko.virtualElements.setDomNodeChildren(position, getNodes()),
};
