/** `zq-progress`: a bar that fills as work gets on. */
import { Component } from 'preact';
import { customElement, type MetadataOf, Root } from 'zqs/zqvcomponent';
import { type ProgressProps, readProgress } from './progress-state';

declare global {
  interface TorvikComponents {
    /** Shows as a bar how far something has come, or that it goes on. */
    'zq-progress': { props: ProgressProps };
  }
}

const metadata: MetadataOf<ProgressProps> = {
  properties: { max: { type: 'number' }, value: { type: 'number' } },
};

@customElement('zq-progress')
export class Progress extends Component<ProgressProps> {
  static override defaultProps = { max: 100, value: 0 } satisfies ProgressProps;
  static _metadata = metadata;

  override render(props: ProgressProps) {
    const { isMeasured, share, aria } = readProgress(props);
    return (
      <Root class={`zq-progress-bar${isMeasured ? '' : ' zq-progress-bar-indeterminate'}`} {...aria}>
        <div class="zq-progress-bar-value" style={isMeasured ? { width: `${share * 100}%` } : undefined} />
      </Root>
    );
  }
}
