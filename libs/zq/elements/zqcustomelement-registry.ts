import { services } from 'zqs/zqservices';
import type { ElementState } from './element-state';
import type { ComponentMetadata, PropertiesMetadata, PropertyMetadata } from './metadata';

export { exchangeClassesAlone, TREE_CLASSES } from './tree-classes';

/** What virtual-DOM trees give elements as records, lists and the like. Scripts make their own. */
export const treeRecords = new WeakSet<object>();

/**
 * Reads an attribute's text in a component's own way.
 * @param name the attribute's name, with points between the parts of a sub-property
 * @param parse the default conversion, for all that the function doesn't handle itself
 */
export type AttributeParser = (
  text: string,
  name: string,
  metadata: PropertyMetadata,
  parse: (text: string) => unknown,
) => unknown;

/** What the module of a component says about its element. */
export interface ElementDescriptor<M = ComponentMetadata> {
  metadata: M;
  parseFunction?: AttributeParser;
  /** Builds the inner DOM of a widget element. */
  innerDomFunction?: (element: HTMLElement) => HTMLElement;
  /** A composite's view, as HTML text, fragment or list of nodes. */
  view?: unknown;
  /** A composite's view-model class. */
  viewModel?: unknown;
}

export interface ElementRegistration {
  descriptor: ElementDescriptor;
  stateClass: new (element: HTMLElement) => ElementState;
  /** Set for composite elements. */
  composite?: boolean;
  /** Set for virtual-DOM elements. */
  vcomp?: boolean;
  /** The virtual-DOM contexts that the component consumes. */
  cache?: { contexts?: unknown[] };
}

const registrations = new Map<string, ElementRegistration>();

/** Registers a toolkit element class under a tag. Called once per tag, when the component's module loads. */
export function registerElement(
  tagName: string,
  registration: ElementRegistration,
  elementClass: CustomElementConstructor,
): void {
  const name = tagName.toLowerCase();
  // Entered first, because the definition upgrades at once what the page already holds.
  if (!customElements.get(name)) registrations.set(name, registration);
  customElements.define(name, elementClass);
}

export function getElementRegistration(tagName: string): ElementRegistration | undefined {
  // Asked for each element many times, and nearly always with its local name.
  return registrations.get(tagName) ?? registrations.get(tagName.toLowerCase());
}

export function getElementDescriptor(tagName: string): ElementDescriptor | undefined {
  return getElementRegistration(tagName)?.descriptor;
}

export function getMetadata(tagName: string): ComponentMetadata | undefined {
  return getElementDescriptor(tagName)?.metadata;
}

export function getPropertiesForElementTag(tagName: string): PropertiesMetadata | undefined {
  return getMetadata(tagName)?.properties;
}

export function getElementProperties(element: Element): PropertiesMetadata | undefined {
  return getPropertiesForElementTag(element.localName);
}

export function isElementRegistered(tagName: string): boolean {
  return getElementRegistration(tagName) !== undefined;
}

export function isComposite(tagName: string): boolean {
  return Boolean(getElementRegistration(tagName)?.composite);
}

export function isVComponent(tagName: string): boolean {
  return Boolean(getElementRegistration(tagName)?.vcomp);
}

services.getElementMetadata = getMetadata;
