import { Component, type ComponentChildren, h, render } from 'preact';
import { useLayoutEffect } from 'preact/hooks';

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
 * Renders its children into an element elsewhere in the page. They are there, with their references set, before the
 * layout effects of the components around the portal run.
 * @param contexts those of all providers around the portal
 */
export function Portal({ into, prepare, release, children }: PortalProps, contexts: object): null {
  useLayoutEffect(() => {
    prepare?.();
    render(h(Surroundings, { contexts }, children), into);
  });
  useLayoutEffect(
    () => () => {
      render(null, into);
      release?.();
    },
    [],
  );
  return null;
}
