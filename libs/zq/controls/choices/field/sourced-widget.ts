import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { KeyUtils } from 'zqs/zqcore-base';
import {
  type DataProvider,
  type DataProviderMutationEvent,
  getGoneKeys,
  makeJoiningListener,
  type ProviderEvent,
} from 'zqs/zqdataprovider';
import { EditableValueWidget } from 'zqs/zqeditablevalue';
import type { ChoiceSource } from '../sources/choices';
import { readChoices } from '../sources/element-choices';
import { LocalChoices } from '../sources/local-choices';
import { toChoices } from '../sources/option-records';
import { ProviderChoices } from '../sources/provider-choices';
import { RemoteChoices } from '../sources/remote-choices';
import type { ChoiceOptions } from './choice-options';

/** Attributes of option elements from which choices are read. The class tells that an element is complete. */
const OPTION_ATTRIBUTES = ['class', 'disabled', 'label', 'value', 'zq-data-value'];
/** What option elements tell of properties that choices are read from. */
const OPTION_EVENTS = ['disabledChanged', 'labelChanged', 'valueChanged'];

/** Knows where the choices of a control come from, and hears when they change. */
export abstract class SourcedWidget extends EditableValueWidget {
  declare options: ChoiceOptions;
  /** Absent while there are no choices at all. */
  declare _source?: ChoiceSource;
  /** Ends the listening to what the choices come from. Absent while the control is out of use. */
  declare _stopFollowing?: () => void;

  /** The options that say what the choices are, the source first. */
  get _CHOICE_OPTIONS(): readonly string[] {
    return ['options', 'optionsKeys', 'maximumResultCount'];
  }

  /** What the page has given as the choices. */
  _getChoices(): unknown {
    return this.options.options;
  }

  /** Called when there are other choices, or others may be. */
  abstract _handleNewChoices(): void;
  /** Takes values back whose choices are gone. */
  abstract _dropValues(isGone: (value: unknown) => boolean): void;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._source = this._makeSource();
  }

  override _SetupResources(): void {
    super._SetupResources();
    this._followChoices();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._stopFollowing?.();
    this._stopFollowing = undefined;
  }

  _makeSource(): ChoiceSource | undefined {
    const { options, optionsKeys, maximumResultCount, matcher } = this.options;
    if (DataProviderFeatureChecker.isDataProvider(options))
      return new ProviderChoices(options, optionsKeys?.label, maximumResultCount);
    const keys = optionsKeys ?? undefined;
    if (typeof options === 'function') {
      return new RemoteChoices(options, keys, this._FixRendererContext({ component: this }));
    }
    const choices = options ? toChoices(options, keys) : readChoices(this._getOptionsElement());
    return choices.length > 0 ? new LocalChoices(choices, matcher) : undefined;
  }

  /** The element whose children are the choices, where no option gives them. */
  _getOptionsElement(): Element {
    const [element] = this.element;
    const { list } = this.options;
    const named = list ? document.getElementById(list) : (element as HTMLInputElement).list;
    return named ?? element;
  }

  /** Takes in choices that have changed. */
  _renewSource(): void {
    this._source = this._makeSource();
    this._handleNewChoices();
  }

  /** Follows what the choices come from now, in place of what they came from before. */
  _followChoices(): void {
    this._stopFollowing?.();
    const choices = this._getChoices();
    if (DataProviderFeatureChecker.isDataProvider(choices))
      this._stopFollowing = this._followProvider(choices);
    else if (!choices) this._stopFollowing = this._followElements(this._getOptionsElement());
    else this._stopFollowing = () => {};
  }

  _followProvider(provider: DataProvider): () => void {
    const listener = makeJoiningListener((event) => this._handleProviderEvent(provider, event));
    for (const type of ['mutate', 'refresh']) provider.addEventListener(type, listener);
    return () => {
      for (const type of ['mutate', 'refresh']) provider.removeEventListener(type, listener);
    };
  }

  /** Options may come and go with the page's data, and get their values only then. */
  _followElements(container: Element): () => void {
    const renew = () => this._renewSource();
    const observer = new MutationObserver((records) => {
      // The container may be the field's own input, whose attributes tell nothing of the choices.
      if (records.some(({ target, type }) => target !== container || type === 'childList')) renew();
    });
    observer.observe(container, {
      attributeFilter: OPTION_ATTRIBUTES,
      characterData: true,
      childList: true,
      subtree: true,
    });
    for (const type of OPTION_EVENTS) container.addEventListener(type, renew, true);
    return () => {
      observer.disconnect();
      for (const type of OPTION_EVENTS) container.removeEventListener(type, renew, true);
    };
  }

  /** The page may be about to set other choices and another value: what it binds arrives after the event. */
  async _handleProviderEvent(provider: DataProvider, event: ProviderEvent): Promise<void> {
    // A page that reads all choices anew may empty their list first, and fill it while this waits.
    const isEmptied = provider.isEmpty() === 'yes';
    const endBusyState = this._AddBusyState('updating value on dataprovider mutation event');
    try {
      await this._GetThrottlePromise();
      await this._getValueUpdatePromise();
      if (provider !== this._getChoices() || !this._stopFollowing) return;
      const isRemoval = event.type === 'mutate' && !isEmptied;
      const keys = isRemoval ? getGoneKeys((event as DataProviderMutationEvent).detail) : [];
      if (keys.length > 0) this._dropValues((value) => keys.some((key) => KeyUtils.equals(key, value)));
      this._handleNewChoices();
    } finally {
      endBusyState();
    }
  }

  /** @param subject what the page waits for */
  _AddBusyState(subject: string): () => void {
    const root = this._getRootElement();
    const description = `The page is waiting for ${subject} of "${root.id}".`;
    return Context.getContext(root).getBusyContext().addBusyState({ description });
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    const place = this._CHOICE_OPTIONS.indexOf(option);
    if (place < 0) return;
    this._renewSource();
    if (place === 0 && this._stopFollowing) this._followChoices();
  }

  override refresh(): void {
    this._source = this._makeSource();
    super.refresh();
    this._handleNewChoices();
  }
}
