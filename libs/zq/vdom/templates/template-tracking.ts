import { Component, h } from 'preact';
import type { TemplateContextProvider } from 'zqs/zqbindmarkup';
import { Logger } from 'zqs/zqlogger';
import type { Invalidate, TemplateOutput } from './template-nodes';

/** A render whose observables are followed. */
interface TrackedRender {
  peek(): TemplateOutput;
  isActive(): boolean;
  dispose(): void;
}

/** What a template needs of the element binding provider that its element has under the observable binding. */
export interface TemplateBindingProvider extends TemplateContextProvider {
  __ObservableComputed(render: () => TemplateOutput): TrackedRender;
  /** Whether the computed value that is being evaluated runs for the first time; absent while there is none. */
  __ObservableIsInitial(): boolean | undefined;
}

/** The end of a render's output. It shows nothing, but knows when the output is replaced or removed. */
class RenderEnd extends Component<{ release: () => void }> {
  override componentDidUpdate({ release }: { release: () => void }): void {
    if (release !== this.props.release) release();
  }

  override componentWillUnmount(): void {
    this.props.release();
  }

  override render() {
    return null;
  }
}

/** The renders of each template that are still followed. */
const _cachedRows = new WeakMap<Node, Set<TrackedRender>>();

function getRows(template: Node): Set<TrackedRender> {
  let rows = _cachedRows.get(template);
  if (!rows) {
    rows = new Set();
    _cachedRows.set(template, rows);
  }
  return rows;
}

/** Ends the tracking of all renders of a template. */
export function cleanupTemplateCache(templateElement: Node): void {
  const rows = getRows(templateElement);
  for (const tracked of rows) tracked.dispose();
  rows.clear();
}

/**
 * Renders, and asks for a new render once an observable that this one read has changed.
 * @param template lists the render among those that `cleanupTemplateCache` ends
 */
export function renderTracked(
  provider: TemplateBindingProvider | null | undefined,
  render: () => TemplateOutput,
  invalidate: Invalidate,
  template?: Node,
): TemplateOutput {
  if (!provider) return render();
  const rows = template && getRows(template);
  // Still absent when the first render has failed, which is tried again after a change.
  let tracked: TrackedRender | undefined;
  function release(): void {
    tracked?.dispose();
    if (tracked) rows?.delete(tracked);
  }
  tracked = provider.__ObservableComputed(() => {
    if (provider.__ObservableIsInitial()) return render();
    release();
    invalidate();
    return [];
  });
  const output = tracked.peek();
  if (!tracked.isActive()) return output;
  rows?.add(tracked);
  return [...output, h(RenderEnd, { release })];
}

interface TrackedContentProps {
  provider?: TemplateBindingProvider | null;
  renderContent(invalidate: Invalidate): TemplateOutput;
}

/**
 * A piece of a template that follows the observables it reads, and renders again without what surrounds it. While it
 * can't be rendered, it alone is left out.
 */
export class TrackedContent extends Component<TrackedContentProps> {
  readonly #invalidate = () => this.forceUpdate();

  override render({ provider, renderContent }: TrackedContentProps): TemplateOutput {
    const render = () => {
      try {
        return renderContent(this.#invalidate);
      } catch (error) {
        Logger.error('A part of a template could not be rendered: %o', error);
        return [];
      }
    };
    return renderTracked(provider, render, this.#invalidate);
  }
}
