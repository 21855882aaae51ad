import { Component } from 'preact';
import { customElement, type MetadataOf, Root } from 'zqs/zqvcomponent';
import { type ProgressProps, readProgress } from './progress-state';

export interface ProgressCircleProps extends ProgressProps {
  /** Default: "md". */
  size?: 'sm' | 'md' | 'lg';
}

declare global {
  interface TorvikComponents {
    /** Shows as a ring how far something has come, or that it goes on. */
    'zq-progress-circle': { props: ProgressCircleProps };
  }
}

const metadata: MetadataOf<ProgressCircleProps> = {
  properties: {
    max: { type: 'number' },
    value: { type: 'number' },
    size: { type: 'string', enumValues: ['lg', 'md', 'sm'] },
  },
};

/** The circle is drawn in a box of 32 by 32 units; its line has a length of 100. */
const CIRCLE = { cx: 16, cy: 16, r: 13, pathLength: 100 };

@customElement('zq-progress-circle')
export class ProgressCircle extends Component<ProgressCircleProps> {
  static override defaultProps = { max: 100, value: 0, size: 'md' } satisfies ProgressCircleProps;
  static _metadata = metadata;

  override render({ size, ...progress }: ProgressCircleProps) {
    const { isMeasured, share, aria } = readProgress(progress);
    return (
      <Root
        class={`zq-progress-circle zq-progress-circle-${size}${isMeasured ? '' : ' zq-progress-circle-indeterminate'}`}
        {...aria}
      >
        <svg viewBox="0 0 32 32" aria-hidden="true">
          <circle class="zq-progress-circle-track" {...CIRCLE} />
          <circle
            class="zq-progress-circle-value"
            {...CIRCLE}
            stroke-dasharray={`${isMeasured ? share * 100 : 25} 100`}
          />
        </svg>
      </Root>
    );
  }
}
