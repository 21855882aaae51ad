/** Registration of composite elements: elements whose component is a view, bound to a view model. */
import { Context } from 'zqs/zqcontext';
import {
  __COMPOSITE_PROP,
  CompositeElementBridge,
  type CompositeView,
  type ViewModelClass,
} from './composite-bridge';
import { ElementState } from './element-state';
import type { ComponentMetadata } from './metadata';
import type { MetadataFor } from './metadata-types';
import { getSlottedInto } from './slotted-into';
import { BaseCustomElementBridge, registerBridgedElement } from './zqcustomelement';
import { type AttributeParser, getElementDescriptor, isComposite } from './zqcustomelement-registry';

export type {
  Action,
  CancelableAction,
  PropertyChanged,
  ReadOnlyPropertyChanged,
} from './component-types';
export type { CompositeCallbacks, CompositeContext, CompositeView, ViewModelClass } from './composite-bridge';
export { __COMPOSITE_PROP, CompositeElementBridge };

/** A value of the descriptor, given as it is or as the member `inline` of a record. */
type Resource<T> = T | { inline: T };

export interface CompositeDescriptor<M = ComponentMetadata> {
  view: Resource<CompositeView>;
  viewModel: Resource<ViewModelClass>;
  metadata: Resource<M>;
  parseFunction?: Resource<AttributeParser>;
}

function hasOwn(value: unknown, name: string): boolean {
  return typeof value === 'object' && value !== null && Object.hasOwn(value, name);
}

function _getResource<K extends keyof CompositeDescriptor>(
  tagName: string,
  descriptor: CompositeDescriptor,
  key: K,
): Exclude<CompositeDescriptor[K], { inline: unknown }> | undefined {
  type Value = Exclude<CompositeDescriptor[K], { inline: unknown }> | undefined;
  const resource: unknown = descriptor[key];
  if (hasOwn(resource, 'inline')) return (resource as { inline: Value }).inline;
  if (hasOwn(resource, 'promise')) {
    throw new Error(
      `Error while registering ${tagName}. The resource type for descriptor key '${key}' is no longer supported. ` +
        'The resource should be passed directly as the value instead.',
    );
  }
  return (resource as Value) ?? undefined;
}

function register<T extends string>(tagName: T, descriptor: CompositeDescriptor<MetadataFor<T>>): void {
  const registration = {
    descriptor: {
      metadata: _getResource(tagName, descriptor, 'metadata') ?? {},
      view: _getResource(tagName, descriptor, 'view'),
      viewModel: _getResource(tagName, descriptor, 'viewModel'),
      parseFunction: _getResource(tagName, descriptor, 'parseFunction'),
    },
    stateClass: ElementState,
    composite: true,
  };
  registerBridgedElement(tagName, registration, CompositeElementBridge);
}

/** The metadata of a composite; null for elements of any other kind. */
function getComponentMetadata(tagName: string): ComponentMetadata | null {
  if (!isComposite(tagName)) return null;
  return getElementDescriptor(tagName)?.[BaseCustomElementBridge.DESC_KEY_META] ?? null;
}

/** Where the node stands for the author of the page or view: a slotted child beside the view, not in it. */
function stepOutward(node: Node): { parent: Element | null; isSlotted: boolean } {
  const composite = getSlottedInto(node);
  if (composite?.contains(node)) return { parent: composite, isSlotted: true };
  const parent = node instanceof Element ? Context.getParentElement(node) : node.parentElement;
  return { parent, isSlotted: false };
}

/**
 * The outermost composite element whose view holds the node, or null. Content that the page puts into a
 * composite's slots is not part of its view.
 * @param stopElement ends the search: the answer lies below it
 */
function getContainingComposite(node: Node, stopElement?: Element | null): Element | null {
  let composite: Element | null = null;
  let step = stepOutward(node);
  while (step.parent && step.parent !== stopElement) {
    if (!step.isSlotted && __COMPOSITE_PROP in step.parent) composite = step.parent;
    step = stepOutward(step.parent);
  }
  return composite;
}

export const Composite = {
  register,
  getComponentMetadata,
  getContainingComposite,
  /** The older name of `getComponentMetadata`. */
  getMetadata: getComponentMetadata,
  __COMPOSITE_PROP,
};
