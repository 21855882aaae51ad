import {
  COMPLETE_CLASS,
  CONTEXT_ATTR,
  INCOMPLETE_CLASS,
  UNBOUND_CLASS,
  USE_OBSERVABLES_ATTR,
} from 'zqs/zqattributes';
import { Context } from 'zqs/zqcontext';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { type AuthoredExpressions, readAuthoredExpressions } from './authored-expressions';
import { _walkBindingProviders, type BindingProviderType } from './binding-provider-type';
import { CustomElementUtils, type SlotMap } from './custom-element-utils';
import { ElementDescription } from './element-description';
import { TorvikElementError } from './element-error';
import { ElementUtils } from './element-utils';
import { getMetadata } from './zqcustomelement-registry';

/** How far an element has come in its creation. */
export enum ComponentState {
  WaitingToCreate,
  Creating,
  WaitingForBindings,
  ApplyingBindings,
  BindingsApplied,
  PostCreateCallback,
  Complete,
  Incomplete,
  BindingsDisposed,
}

const ACCEPTS_PROPERTY_SETS = new Set([
  ComponentState.Creating,
  ComponentState.ApplyingBindings,
  ComponentState.BindingsApplied,
  ComponentState.PostCreateCallback,
  ComponentState.Complete,
]);

/** What attributes and bindings say is applied at once, before the property sets that wait. */
const PRECEDES_SAVED_SETS = new Set([ComponentState.Creating, ComponentState.ApplyingBindings]);

/** What an element keeps of the binding layer that has bound it. */
export interface ElementBindingProvider {
  /** Releases the bindings of a node and its subtree. */
  __CleanNode(node: Node): void;
}

interface PendingProvider {
  resolve(provider: ElementBindingProvider): void;
  reject(reason?: unknown): void;
}

/**
 * The life cycle of one toolkit element: connected, waiting for its bindings, created, complete. Its busy context
 * is busy from the start of creation to its end. Whoever backs the element drives it: `startCreationCycle`, then
 * `setCreateCallback` on connection; `resetCreationCycle` or `pauseCreationCycle` on disconnection.
 */
export class ElementState extends ElementDescription {
  /** Top-level properties that were set since their attribute was last applied. */
  readonly dirtyProps = new Set<string>();

  #state = ComponentState.WaitingToCreate;
  /** Set once creation has failed. Nothing is created from then on. */
  #failed = false;
  #wasComplete = false;
  #provider?: ElementBindingProvider;
  #providerPromise?: Promise<ElementBindingProvider | null>;
  #pendingProvider?: PendingProvider;
  #preCreatedPromise?: Promise<unknown>;
  #resolveBusyState?: () => void;
  #completeCallback?: () => void;
  #bindingsDisposedCallback?: () => void;
  #rebindCallback?: () => void;
  #areBindingsDisposed = false;
  #slotMap?: SlotMap;
  #slotSet?: Set<Node>;
  #authoredExpressions?: AuthoredExpressions;
  #stepListeners: (() => void)[] = [];

  /** Called each time the element is connected while it is not complete. */
  startCreationCycle(): void {
    if (this.#failed) return;
    if (!this.#preCreatedPromise || this.#state === ComponentState.WaitingToCreate) {
      this._updateComponentState(ComponentState.Creating);
    }
    this._registerBusyState();
    this.#announceStep();
  }

  /** Called when a complete element is disconnected: the next connection creates it again. */
  resetCreationCycle(): void {
    this._updateComponentState(ComponentState.WaitingToCreate);
  }

  /** Called when an unfinished element is disconnected, so that it no longer keeps its old place busy. */
  pauseCreationCycle(): void {
    this.#endBusyState();
  }

  isComplete(): boolean {
    return this.#state === ComponentState.Complete;
  }

  isCreating(): boolean {
    return this.#state === ComponentState.Creating;
  }

  /**
   * While this answers false, whoever backs the element saves property sets and plays them back later.
   * @param hasSavedSets whether some wait already, which later ones must not overtake
   */
  allowPropertySets(hasSavedSets = false): boolean {
    return (hasSavedSets ? PRECEDES_SAVED_SETS : ACCEPTS_PROPERTY_SETS).has(this.#state);
  }

  canHandleAttributes(): boolean {
    return this.allowPropertySets();
  }

  getTrackChildrenOption(): string {
    return getMetadata(this.Element.localName)?.extension?._TRACK_CHILDREN ?? 'none';
  }

  /** Gives the callback that creates the component. It runs once bindings and tracked children are ready. */
  setCreateCallback(callback: () => unknown): void {
    if (this.#failed) return;
    this._updateComponentState(ComponentState.WaitingForBindings);
    try {
      this.#preCreatedPromise ??= this.GetPreCreatedPromise();
    } catch (error) {
      this._updateComponentState(ComponentState.Incomplete);
      throw error;
    }
    this.#preCreatedPromise
      .then(() => {
        if (this.#failed) return Promise.reject();
        // Before the component moves its children elsewhere.
        if (!this.#wasComplete) this.#markSlotContexts();
        // Before the callback, which plays saved property sets back.
        this._updateComponentState(ComponentState.PostCreateCallback);
        return callback();
      })
      .then(
        () => this._updateComponentState(ComponentState.Complete),
        (reason) => {
          this._updateComponentState(ComponentState.Incomplete);
          if (reason) throw reason;
        },
      );
  }

  /** Called by the binding layer before it evaluates the element's bound attributes and binds its children. */
  startApplyingBindings(): void {
    if (this.#areBindingsDisposed) this.#rebindCallback?.();
    this.#areBindingsDisposed = false;
    if (this.#state === ComponentState.WaitingForBindings) {
      this._updateComponentState(ComponentState.ApplyingBindings);
      // Already now, since the page may focus or measure what is in there as soon as it has bound it.
      if (this.#controlsSubtree()) this.Element.classList.remove(UNBOUND_CLASS);
    }
  }

  /** Called by the binding layer when it has applied the element's bindings. */
  resolveBindingProvider(provider: ElementBindingProvider): void {
    const pending = this.#pendingProvider;
    if (pending) {
      this._updateComponentState(ComponentState.BindingsApplied);
      this.#pendingProvider = undefined;
      pending.resolve(provider);
    }
    this.#provider = provider;
  }

  /**
   * Called by the binding layer when binding the element fails. An element that was complete before keeps its
   * component: a bad value that arrives later must not leave it blank after its next move.
   */
  rejectBindingProvider(reason?: unknown): void {
    if (!this.#wasComplete) {
      this.#failed = true;
      this.#announceStep();
    }
    const pending = this.#pendingProvider;
    this.#pendingProvider = undefined;
    pending?.reject(reason);
  }

  /** Called by the binding layer when the element's bindings are disposed. They may be applied anew later. */
  disposeBindingProvider(): void {
    if (this.#wasComplete) {
      this.#areBindingsDisposed = true;
      this.#bindingsDisposedCallback?.();
      return;
    }
    this.rejectBindingProvider();
    this._updateComponentState(ComponentState.BindingsDisposed);
  }

  /**
   * Sets a value that has waited for the element's creation. Only the first creation fails with one that doesn't fit:
   * an element that was complete before refuses it as it would have done in the page, and keeps what it has.
   */
  applyWaitingValue(apply: () => void): void {
    try {
      apply();
    } catch (error) {
      if (!this.#wasComplete) throw error;
      reportError(error);
    }
  }

  /** Gives the callback for each time that the element is complete, as after a move. */
  setCompleteCallback(callback: () => void): void {
    this.#completeCallback = callback;
  }

  setBindingsDisposedCallback(callback: () => void): void {
    this.#bindingsDisposedCallback = callback;
  }

  /** Gives the callback for an element that is bound anew after its bindings were disposed. */
  setRebindCallback(callback: () => void): void {
    this.#rebindCallback = callback;
  }

  getBindingProviderType(): BindingProviderType {
    return ElementState._walkBindingProviders(this.Element);
  }

  getBindingProvider(): ElementBindingProvider | undefined {
    return this.#provider;
  }

  /** Resolves with the binding provider once it has bound the element, or with null where there is none. */
  getBindingProviderPromise(): Promise<ElementBindingProvider | null> {
    this.#providerPromise ??= this.#waitForBindingProvider();
    return this.#providerPromise;
  }

  /**
   * The attributes that hold binding expressions in the markup as authored, with their expressions. The binding
   * layer asks before any binding writes to the element, so that text from users or servers is never evaluated.
   */
  getAuthoredExpressions(): AuthoredExpressions {
    this.#authoredExpressions ??= readAuthoredExpressions(this.Element);
    return this.#authoredExpressions;
  }

  /** The stored slot map. With `create` it is made anew from the element's current children. */
  getSlotMap(create: true): SlotMap;
  getSlotMap(create?: boolean): SlotMap | undefined;
  getSlotMap(create?: boolean): SlotMap | undefined {
    if (create) {
      this.#slotMap = CustomElementUtils.getSlotMap(this.Element);
      this.#slotSet = undefined;
    }
    return this.#slotMap;
  }

  /** The nodes of all slots. Asked only after the slot map was made. */
  getSlotSet(): Set<Node> {
    this.#slotSet ??= new Set(Object.values(this.#slotMap ?? {}).flat());
    return this.#slotSet;
  }

  /** Whether the element's templates need an engine that follows observables. */
  getUseObservablesFlag(): boolean {
    const nodes = this.#slotMap ? Object.values(this.#slotMap).flat() : [...this.Element.childNodes];
    return nodes.some((node) => node instanceof Element && node.hasAttribute(USE_OBSERVABLES_ATTR));
  }

  /** What must be ready before the component is created. */
  GetPreCreatedPromise(): Promise<unknown> {
    const provider = this.getBindingProviderPromise();
    return this.getTrackChildrenOption() === 'none'
      ? provider
      : provider.then(() => this._getTrackedChildrenPromises());
  }

  _updateComponentState(state: ComponentState): void {
    if (this.#state === ComponentState.BindingsDisposed) return;
    switch (state) {
      case ComponentState.WaitingToCreate:
        this.Element.classList.remove(COMPLETE_CLASS);
        break;
      case ComponentState.Complete:
        this.#wasComplete = true;
        this.Element.classList.add(COMPLETE_CLASS);
        this.#endBusyState();
        break;
      case ComponentState.Incomplete:
      case ComponentState.BindingsDisposed:
        this.#failed = true;
        this.Element.classList.add(INCOMPLETE_CLASS);
        this.#endBusyState();
        break;
    }
    this.#state = state;
    if (state === ComponentState.Complete) this.#completeCallback?.();
  }

  _registerBusyState(): void {
    if (this.#resolveBusyState) {
      throw new TorvikElementError(this.Element, 'Registering busy state before previous state is resolved.');
    }
    this.#resolveBusyState = Context.getContext(this.Element)
      .getBusyContext()
      .addBusyState({
        description: () => `${CustomElementUtils.getElementInfo(this.Element)} is being upgraded.`,
      });
  }

  static _walkBindingProviders = _walkBindingProviders;

  _getChildrenToTrack(element: Element, option: string, list: Element[]): Element[] {
    for (const child of element.children) {
      if (ElementUtils.isValidCustomElementName(child.localName)) list.push(child);
      else if (option === 'nearestCustomElement') this._getChildrenToTrack(child, option, list);
    }
    return list;
  }

  /** Resolves once no tracked child is in creation any more. Children may come, go and move meanwhile. */
  async _getTrackedChildrenPromises(): Promise<void> {
    for (;;) {
      const unfinished = this._getChildrenToTrack(this.Element, this.getTrackChildrenOption(), [])
        .map((child) => CustomElementUtils.getElementState(child))
        .find((state) => state && !state.#hasFinished());
      if (!unfinished) return;
      await Promise.race([unfinished.#nextStep(), this.#nextStep()]);
    }
  }

  #waitForBindingProvider(): Promise<ElementBindingProvider | null> {
    ThemeUtils.verifyThemeVersion();
    const type = this.getBindingProviderType();
    switch (type) {
      case 'none':
      case 'vdom':
        this._updateComponentState(ComponentState.BindingsApplied);
        return Promise.resolve(null);
      case 'observable':
        if (this.#provider) {
          this._updateComponentState(ComponentState.BindingsApplied);
          return Promise.resolve(this.#provider);
        }
        if (this.#controlsSubtree()) this.Element.classList.add(UNBOUND_CLASS);
        return new Promise((resolve, reject) => {
          this.#pendingProvider = { resolve, reject };
        });
      default:
        throw new TorvikElementError(this.Element, `Unknown binding provider '${type}'.`);
    }
  }

  #controlsSubtree(): boolean {
    return getMetadata(this.Element.localName)?.extension?._CONTROLS_SUBTREE_HIDDEN ?? false;
  }

  #hasFinished(): boolean {
    return this.#failed || this.isComplete();
  }

  #endBusyState(): void {
    const resolve = this.#resolveBusyState;
    this.#resolveBusyState = undefined;
    resolve?.();
    this.#announceStep();
  }

  /** Marks the children in slots whose elements have busy contexts of their own. */
  #markSlotContexts(): void {
    const slots = getMetadata(this.Element.localName)?.slots;
    if (!slots) return;
    for (const child of this.Element.children) {
      const slot = slots[child.getAttribute('slot') ?? ''];
      if (slot?.implicitBusyContext) child.setAttribute(CONTEXT_ATTR, '');
    }
  }

  /** Resolves when the creation next starts, pauses or ends. */
  #nextStep(): Promise<void> {
    return new Promise((resolve) => this.#stepListeners.push(resolve));
  }

  #announceStep(): void {
    for (const listener of this.#stepListeners.splice(0)) listener();
  }
}
