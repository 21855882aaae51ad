import { Component, type ComponentChildren, h, render } from 'preact';

interface PortalProps {
  /** Where the children go. It stays the same, and holds nothing else. */
  into: Element;
  /** Brings that element into the page. */
  prepare?(): void;
  /** Takes it out again, once it is empty. */
  release?(): void;
  children?: ComponentChildren;
}

/** Gives the tree below it all contexts of another one. */
class Surroundings extends Component<{ contexts: object; children?: ComponentChildren }> {
  override getChildContext(): object {
    return this.props.contexts;
  }

  override render(): ComponentChildren {
    return this.props.children;
  }
}

/**
 * Renders its children into an element elsewhere in the page. They are there, with their references set, once the
 * components around the portal have their own effects run.
 */
export class Portal extends Component<PortalProps> {
  override render(): null {
    return null;
  }

  override componentDidMount(): void {
    this.#show();
  }

  override componentDidUpdate(): void {
    this.#show();
  }

  override componentWillUnmount(): void {
    render(null, this.props.into);
    this.props.release?.();
  }

  #show(): void {
    const { into, prepare, children } = this.props;
    prepare?.();
    render(h(Surroundings, { contexts: this.context }, children), into);
  }
}
