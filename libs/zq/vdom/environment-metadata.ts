import type { ComponentMetadata } from 'zqs/zqmetadatautils';

/** Adds the private properties through which an element takes the environment of its surroundings. */
export function extendMetadata(metadata: ComponentMetadata): void {
  metadata.properties = {
    ...metadata.properties,
    __zq_private_color_scheme: { type: 'string', binding: { consume: { name: 'colorScheme' } } },
    __zq_private_scale: { type: 'string', binding: { consume: { name: 'scale' } } },
    __zq_private_contexts: { type: 'object', binding: { consume: { name: '__zq_private_contexts' } } },
  };
}
