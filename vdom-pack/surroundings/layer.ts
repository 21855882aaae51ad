import { Component, type ComponentChildren, createContext, h, type RefObject } from 'preact';
import { LOGICAL_PARENT } from 'zqs/zqattributes';
import { services } from 'zqs/zqservices';
import css from './layer.module.css';
import { Portal } from './portal';

export interface LayerHost {
  /** The element that hosts the floating surfaces of the components below. */
  getHost(): HTMLElement;
  /** What these surfaces belong to, unless they name something else. */
  owner?: HTMLElement;
}

export const LayerContext = createContext<LayerHost>({ getHost: () => document.body });

export interface LayerProps {
  /** What the content belongs to, such as the button that has opened a menu. */
  logicalParentRef?: RefObject<HTMLElement>;
  /**
   * Gives the content a host of its own, in which popups of the toolkit open above it. A modal one covers the page.
   * Without it the content shares the host of its surroundings.
   */
  modality?: 'modal' | 'modeless';
  children?: ComponentChildren;
}

/** Shows its children above the page, outside all that clips or covers the component. */
export class Layer extends Component<LayerProps> {
  static override contextType = LayerContext;
  declare context: LayerHost;

  readonly #element = Object.assign(document.createElement('div'), { className: css.layer });
  #ownHost?: HTMLElement;
  readonly #layerHost: LayerHost = {
    getHost: () => this.#ownHost ?? this.context.getHost(),
    owner: this.#element,
  };

  override render({ children }: LayerProps) {
    const portal = { into: this.#element, prepare: this.#attach, release: this.#detach };
    return h(LayerContext.Provider, { value: this.#layerHost }, h(Portal, portal, children));
  }

  /** Whatever holds the host may have closed and opened again since the last time. */
  readonly #attach = () => {
    if (this.#element.isConnected) return;
    const { logicalParentRef, modality } = this.props;
    const launcher = logicalParentRef?.current ?? this.context.owner;
    Object.assign(this.#element, { [LOGICAL_PARENT]: launcher });
    this.#ownHost = modality && services.popups?.openLayerHost(modality, launcher);
    this.#layerHost.getHost().append(this.#element);
  };

  readonly #detach = () => {
    this.#element.remove();
    if (this.#ownHost) services.popups?.closeLayerHost(this.#ownHost);
  };
}
