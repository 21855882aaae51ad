import type { ComponentClass } from 'preact';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { ComponentMetadata } from 'zqs/zqmetadatautils';
import type { TranslationBundles } from './component-texts';
import type { AnyContext } from './environment-wrapper';

/** A component class that can be registered as an element, with what the component compiler adds to it. */
// biome-ignore lint/suspicious/noExplicitAny: components of any props and state can be registered
export interface VComponentClass extends ComponentClass<any, any> {
  _metadata?: ComponentMetadata;
  /** What older compilers wrote in place of `_metadata`. */
  metadata?: ComponentMetadata;
  defaultProps?: PlainRecord;
  _translationBundleMap?: TranslationBundles;
  translationBundleMap?: TranslationBundles;
  /** The contexts that the component reads. They reach it across the borders of nested elements. */
  _consumedContexts?: AnyContext[];
}
