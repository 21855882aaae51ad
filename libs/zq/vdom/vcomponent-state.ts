import type { TranslationBundle } from '@kestavo/kestavotorvik-vdom/UNSAFE_Environment';
import { Config } from 'zqs/zqconfig';
import { ElementState } from 'zqs/zqcustomelement-utils';
import type { ComponentMetadata } from 'zqs/zqmetadatautils';
import { loadComponentTexts } from './component-texts';
import type { VComponentElementClass } from './element-registration';
import { getDescriptiveTransferAttributeValue } from './host-attributes';

type TemplateCompiler = typeof import('./templates/zqvcomponent-template');

function takesTemplates({ slots, extension }: ComponentMetadata): boolean {
  const isTemplateSlot = extension?._DYNAMIC_SLOT?.isTemplate ?? false;
  return isTemplateSlot || (slots !== undefined && Object.values(slots).some(({ data }) => data));
}

/** The life cycle of a virtual-DOM element, which also waits for what its component needs to render. */
export class VComponentState extends ElementState {
  #templateEngine?: TemplateCompiler;
  #translationBundles: Record<string, TranslationBundle> = {};

  /** The engine of the component's template slots; none before the element is created, or without such slots. */
  getTemplateEngine(): TemplateCompiler | undefined {
    return this.#templateEngine;
  }

  /** The component's loaded texts by bundle id. */
  getTranslationBundleMap(): Record<string, TranslationBundle> {
    return this.#translationBundles;
  }

  override GetPreCreatedPromise(): Promise<unknown> {
    const created = super.GetPreCreatedPromise();
    const { translationBundleMap, metadata } = this.#elementClass;
    if (!translationBundleMap && !takesTemplates(metadata)) return created;
    const ready = Promise.all([created, this.#loadTexts(), this.#loadTemplateEngine()]);
    // The page may switch the locale before it binds.
    return ready.then(() => this.#loadTexts());
  }

  /** Global attributes that the component takes as props move to where the component puts them. */
  override IsTransferAttribute(attribute: string): boolean {
    return this.#elementClass.rootObservedAttrSet.has(attribute);
  }

  override GetDescriptiveTransferAttributeValue(attribute: string): unknown {
    return getDescriptiveTransferAttributeValue(this.Element, attribute);
  }

  get #elementClass(): VComponentElementClass {
    return this.Element.constructor as VComponentElementClass;
  }

  async #loadTexts(): Promise<void> {
    const bundles = this.#elementClass.translationBundleMap;
    if (bundles) this.#translationBundles = await loadComponentTexts(bundles, Config.getLocale());
  }

  async #loadTemplateEngine(): Promise<void> {
    if (takesTemplates(this.#elementClass.metadata))
      this.#templateEngine = await import('./templates/zqvcomponent-template');
  }
}
