import { Component } from 'preact';
import { customElement, type MetadataOf, Root } from 'zqs/zqvcomponent';

export interface ProgressCircleProps {
  /** The value of a full circle. */
  max?: number;
  /** How far the work is, from 0 to `max`. -1 shows that work goes on whose end is unknown. */
  value?: number;
  size?: 'sm' | 'md' | 'lg';
}

declare global {
  interface TorvikComponents {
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

  override render({ max = 100, value = 0, size }: ProgressCircleProps) {
    const isMeasured = value >= 0;
    const share = isMeasured && max > 0 ? Math.min(value / max, 1) * 100 : 25;
    return (
      <Root
        class={`zq-progress-circle zq-progress-circle-${size}${isMeasured ? '' : ' zq-progress-circle-indeterminate'}`}
        role="progressbar"
        aria-valuemin={isMeasured ? 0 : undefined}
        aria-valuemax={isMeasured ? max : undefined}
        aria-valuenow={isMeasured ? Math.min(value, max) : undefined}
      >
        <svg viewBox="0 0 32 32" aria-hidden="true">
          <circle class="zq-progress-circle-track" {...CIRCLE} />
          <circle class="zq-progress-circle-value" {...CIRCLE} stroke-dasharray={`${share} 100`} />
        </svg>
      </Root>
    );
  }
}
