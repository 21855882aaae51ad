/*
 * Draws tables of bar, circle and rating variants, all of them driven by two numbers in one
 * component's state. Bars and circles share `value` and the ratings share `rating`, so moving one
 * gauge moves its whole group. The tables hold just what differs between variants; value, label
 * and callback are added while rendering. Circles pass through `keepInPlace` first, which adapts
 * their angles to the reading direction.
 */
import { MeterBar, type MeterBarProps } from '@kestavo/kestavotorvik-vdom/UNSAFE_MeterBar';
import { MeterCircle, type MeterCircleProps } from '@kestavo/kestavotorvik-vdom/UNSAFE_MeterCircle';
import { RatingGauge, type RatingGaugeProps } from '@kestavo/kestavotorvik-vdom/UNSAFE_RatingGauge';
import { Component, type ComponentChildren } from 'preact';
import 'zqs/zqbindings';
import { customElement, Root } from 'zqs/zqvcomponent';

declare global {
  interface TorvikComponents {
    'gallery-pack-meters': { props: object };
  }
}

/**
 * `value` is left out because it comes from the state. `name` serves as caption, accessible label
 * and key, so it must be unique within its table.
 */
type Named<P> = Omit<P, 'value'> & { name: string };

/**
 * Each `max` is the upper end of a band, in rising order. The initial value of 64 lies above 30
 * and below 70, so it falls into the second band.
 */
const thresholds = [
  { max: 30, color: 'success', accessibleLabel: 'low' },
  { max: 70, color: 'warning', accessibleLabel: 'high' },
  { max: 100, color: 'danger', accessibleLabel: 'too high' },
];
const referenceLines = [{ value: 80, color: 'danger' }];

const BARS: Named<MeterBarProps>[] = [
  { name: 'plain' },
  { name: 'small', size: 'sm' },
  { name: 'large, in steps of ten', size: 'lg', step: 10 },
  { name: 'coloured by its value', thresholds },
  { name: 'on coloured bands', thresholds, thresholdDisplay: 'all' },
  { name: 'with a line on each side', referenceLines: [...referenceLines, { value: 20, position: 'start' }] },
  { name: 'upright', orientation: 'vertical', thresholds, referenceLines },
  { name: 'read-only', isReadonly: true },
];

/**
 * Angles count counter-clockwise from the right, with 90 at the top, while arcs run clockwise.
 * 'top' thus goes from 180 over 90 to 0, and 'three quarters' goes from 225 to -45, leaving its
 * gap at the bottom.
 */
const CIRCLES: Named<MeterCircleProps>[] = [
  { name: 'whole' },
  { name: 'coloured by its value', thresholds },
  { name: 'on coloured bands', thresholds, thresholdDisplay: 'all', referenceLines },
  { name: 'three quarters', startAngle: 225, angleExtent: 270, referenceLines },
  { name: 'top', startAngle: 180, angleExtent: 180, thresholds, thresholdDisplay: 'all', referenceLines },
  { name: 'bottom', startAngle: 360, angleExtent: 180 },
  { name: 'left', startAngle: 270, angleExtent: 180, thresholds, thresholdDisplay: 'all' },
  { name: 'right', startAngle: 90, angleExtent: 180, referenceLines },
  { name: 'thin and small', size: 'sm', indicatorSize: 0.5 },
  { name: 'read-only', isReadonly: true, thresholds, thresholdDisplay: 'track' },
];

/**
 * The thresholds here have words but no colours. At the initial rating of 3.5 the label is 'Good',
 * as that is above 2 and not above 5.
 */
const RATINGS: Named<RatingGaugeProps>[] = [
  { name: 'whole stars' },
  {
    name: 'half stars, with words',
    step: 0.5,
    thresholds: [
      { max: 2, accessibleLabel: 'Poor' },
      { max: 5, accessibleLabel: 'Good' },
    ],
  },
  { name: 'of another colour', color: 'teal', size: 'lg', max: 4 },
  { name: 'read-only', isReadonly: true, tooltip: 'What the last shift thought' },
  { name: 'disabled', isDisabled: true, color: 'neutral' },
];

/** Where people read from right to left, arcs run counter-clockwise: a half circle stays where it is from its other end. */
function keepInPlace({
  startAngle,
  angleExtent,
  ...props
}: Named<MeterCircleProps>): Named<MeterCircleProps> {
  // A circle without angles is whole and has no end to move.
  if (startAngle === undefined || angleExtent === undefined) return props;
  // Right to left, 'top' starts at 180 - 180 = 0 and runs counter-clockwise to 180, which is the
  // same half. 'three quarters' starts at 225 - 270 = -45. The direction is read at each render,
  // so a change of it shows with the next one.
  return {
    ...props,
    angleExtent,
    startAngle: document.dir === 'rtl' ? startAngle - angleExtent : startAngle,
  };
}

function Figure({ name, children }: { name: string; children: ComponentChildren }) {
  return (
    <figure>
      <figcaption>{name}</figcaption>
      {children}
    </figure>
  );
}

@customElement('gallery-pack-meters')
export class PackMeters extends Component<object, { value: number; rating: number }> {
  override state = { value: 64, rating: 3.5 };

  override render(_: object, { value, rating }: this['state']) {
    // Bars and circles pass on each input, so the others follow during a drag. Ratings are taken
    // over on commit.
    const take = (detail: { value: number }) => this.setState({ value: detail.value });
    const rate = (detail: { value: number }) => this.setState({ rating: detail.value });
    return (
      <Root>
        <h2>Bars</h2>
        <div class="states">
          {BARS.map(({ name, ...props }) => (
            <Figure key={name} name={name}>
              <MeterBar {...props} value={value} accessibleLabel={name} onInput={take} />
            </Figure>
          ))}
        </div>
        <h2>Circles</h2>
        <div class="states">
          {CIRCLES.map(keepInPlace).map(({ name, ...props }) => (
            <Figure key={name} name={name}>
              <MeterCircle {...props} value={value} accessibleLabel={name} onInput={take}>
                {value}
              </MeterCircle>
            </Figure>
          ))}
        </div>
        <h2>Ratings</h2>
        <div class="states">
          {RATINGS.map(({ name, ...props }) => (
            <Figure key={name} name={name}>
              <RatingGauge {...props} value={rating} accessibleLabel={name} onCommit={rate} />
            </Figure>
          ))}
        </div>
      </Root>
    );
  }
}

export const view = '<gallery-pack-meters></gallery-pack-meters>';

export default class Meters {}
