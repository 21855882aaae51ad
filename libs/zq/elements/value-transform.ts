import { getSupportedTypes } from './attribute-values';
import { CustomElementUtils } from './custom-element-utils';
import type { PropertyMetadata } from './metadata';

/**
 * Virtual-DOM templates write an absent value as an empty text. For a property that takes no free text it
 * stands for "unset", which brings the default back.
 */
export function convertEmptyStringToUndefined(
  element: Element | null | undefined,
  metadata: PropertyMetadata | null | undefined,
  value: unknown,
): unknown {
  const state = element && CustomElementUtils.getElementState(element);
  if (element && state?.getBindingProviderType() !== 'vdom') return value;
  const types = getSupportedTypes(metadata?.type ?? 'any');
  const takesText = (types.string || types.any) && !metadata?.enumValues;
  return takesText ? value : undefined;
}

/** Adjusts a value that is about to be set on a property of the element. */
export function transformVDomValue(
  element: Element | null | undefined,
  metadata: PropertyMetadata | null | undefined,
  value: unknown,
): unknown {
  return value === '' ? convertEmptyStringToUndefined(element, metadata, value) : value;
}
