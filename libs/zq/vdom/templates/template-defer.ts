/*
 * Wraps `zq-defer` in a component that renders the content only after the element has called
 * `_activateSubtree`; from then on the content is tracked and stays, as nothing sets the state
 * back.
 */
import { Component, h } from 'preact';
import type { PlainRecord } from 'zqs/zqcore-base';
import 'zqs/zqdefer';
import type { Invalidate, TemplateOutput } from './template-nodes';
import { type TemplateBindingProvider, TrackedContent } from './template-tracking';

interface DeferProps {
  elementProps: PlainRecord;
  provider?: TemplateBindingProvider | null;
  renderContent(invalidate: Invalidate): TemplateOutput;
}

/** A `zq-defer` element, which stays empty until it asks for its content. */
export class Defer extends Component<DeferProps, { isActive?: boolean }> {
  /**
   * One function for the component's lifetime, so the prop doesn't change between renders.
   */
  readonly #activate = () => this.setState({ isActive: true });

  override render(
    { elementProps, provider, renderContent }: DeferProps,
    { isActive }: { isActive?: boolean },
  ) {
    const content = isActive && h(TrackedContent, { provider, renderContent });
    return h('zq-defer', { ...elementProps, _activateSubtree: this.#activate }, content);
  }
}
