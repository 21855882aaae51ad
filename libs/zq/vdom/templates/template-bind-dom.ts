import { Component } from 'preact';
import { addBusyState } from 'zqs/zqbindmarkup';
import { Logger } from 'zqs/zqlogger';
import type { TemplateContext, TemplateOutput } from './template-nodes';
import type { TemplateBindingProvider } from './template-tracking';
import type { executeFragment } from './zqvcomponent-template';

/** Nodes to show, and the binding context for their expressions. */
export interface BindDomConfig {
  view: Node[];
  data: TemplateContext;
}

interface BindDomProps {
  config: Promise<BindDomConfig | null | undefined>;
  componentElement: Element | null;
  bindingProvider?: TemplateBindingProvider | null;
  executeFragment: typeof executeFragment;
}

interface BindDomState {
  config?: BindDomConfig | null;
  /** Copies of the configuration's nodes, in a document where no element of them is upgraded. */
  view?: DocumentFragment;
}

function copyView(nodes: Node[]): DocumentFragment {
  const { content } = document.createElement('template');
  content.append(...nodes.map((node) => content.ownerDocument.importNode(node, true)));
  return content;
}

/** Shows nodes that the application gives, now or later, as a part of a template. */
export class BindDom extends Component<BindDomProps, BindDomState> {
  readonly #invalidate = () => this.forceUpdate();

  override componentDidMount(): void {
    this.#load();
  }

  override componentDidUpdate({ config }: BindDomProps): void {
    if (config !== this.props.config) this.#load();
  }

  override render(props: BindDomProps, { config, view }: BindDomState): TemplateOutput {
    if (!config || !view) return [];
    return props.executeFragment(
      props.componentElement,
      view,
      config.data,
      this.#invalidate,
      props.bindingProvider,
    );
  }

  async #load(): Promise<void> {
    const { config: promise, componentElement } = this.props;
    const resolve = addBusyState(componentElement, 'zq-bind-dom waits for its configuration');
    try {
      const config = await promise;
      if (promise !== this.props.config) return;
      // The same nodes keep their copies, and with them what was compiled for these.
      const view = config?.view === this.state.config?.view ? this.state.view : copyView(config?.view ?? []);
      this.setState({ config, view });
    } catch (error) {
      Logger.error('The configuration of a zq-bind-dom failed', error);
    } finally {
      resolve();
    }
  }
}
