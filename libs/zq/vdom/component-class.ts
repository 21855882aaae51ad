import type { ComponentClass } from 'preact';
import type { ComponentMetadata } from 'zqs/zqmetadatautils';
import type { TranslationBundles } from './component-texts';
import type { AnyContext } from './environment-wrapper';

/** What the component compiler adds to a component. */
export interface ComponentStatics {
  _metadata?: ComponentMetadata;
  /** What older compilers wrote in place of `_metadata`. */
  metadata?: ComponentMetadata;
  _translationBundleMap?: TranslationBundles;
  translationBundleMap?: TranslationBundles;
  /** The contexts that the component reads. They reach it across the borders of nested elements. */
  _consumedContexts?: AnyContext[];
}

/** A component class that can be registered as an element. */
// biome-ignore lint/suspicious/noExplicitAny: components of any props and state can be registered
export interface VComponentClass extends ComponentClass<any, any>, ComponentStatics {
  defaultProps?: object;
}
