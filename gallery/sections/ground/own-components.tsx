/*
 * Defines two custom elements and uses them from markup and from TSX. The crew element never
 * stores its size: it reports the wished size and shows a new one only when its owner hands it
 * back as a property. In the left figure the owner is the view model, through a two-way binding;
 * in the right one it is the shifts element, through its state.
 */
import ko from 'knockout';
import { Component } from 'preact';
import 'zqs/zqbindings';
import 'zqs/zqbutton2';
import {
  type Action,
  customElement,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
  Root,
  type Slot,
} from 'zqs/zqvcomponent';

interface CrewProps {
  /** How many people there are. */
  size?: number;
  /**
   * Its name pairs it with size, which is what lets markup bind size in both directions.
   */
  onSizeChanged?: PropertyChanged<number>;
  /** How many there may be. */
  max?: number;
  /** How many more may come. */
  onRoomChanged?: ReadOnlyPropertyChanged<number>;
  children?: Slot;
  /** Raised when nobody else fits in. */
  onZqFull?: Action<{ size: number }>;
}

/**
 * Tells the type checker about both tags. Of the crew's methods, only sendHome is listed for
 * callers of the element.
 */
declare global {
  interface TorvikComponents {
    'gallery-crew': { props: CrewProps; methods: Pick<Crew, 'sendHome'> };
    'gallery-shifts': { props: object };
  }
}

/** All that its element needs to know follows from the types: nobody has written its metadata. */
@customElement('gallery-crew')
export class Crew extends Component<CrewProps> {
  /**
   * With satisfies the values are checked against the props, yet keep their own types as plain
   * numbers.
   */
  static override defaultProps = { size: 0, max: 4 } satisfies CrewProps;

  /** Leaves nobody on the shift. */
  sendHome(): void {
    this.#change(0);
  }

  override componentDidMount(): void {
    // Mounting isn't an update, so the first room has to be reported here.
    this.#reportRoom();
  }

  override componentDidUpdate(): void {
    // Covers a new size as well as a new maximum.
    this.#reportRoom();
  }

  /**
   * The two buttons keep the size between 0 and max. A size handed in above max can still be
   * lowered.
   */
  override render({ size = 0, max = 0, children }: CrewProps) {
    return (
      <Root class="gallery-row">
        <span>{children}</span>
        <zq-button-2
          label="−"
          aria-label="One less"
          disabled={size === 0}
          onClick={() => this.#change(size - 1)}
        />
        <output>{size}</output>
        <zq-button-2
          label="+"
          aria-label="One more"
          disabled={size >= max}
          onClick={() => this.#change(size + 1)}
        />
      </Root>
    );
  }

  /**
   * Takes the wished size, not a difference. With a maximum of 4, a click at 3 reports 4 and then
   * raises the full event.
   */
  #change(size: number): void {
    const { max = 0, onSizeChanged, onZqFull } = this.props;
    onSizeChanged?.(size);
    if (size === max) onZqFull?.({ size });
  }

  #reportRoom(): void {
    const { size = 0, max = 0, onRoomChanged } = this.props;
    onRoomChanged?.(max - size);
  }
}

@customElement('gallery-shifts')
export class Shifts extends Component<object, { total: number }> {
  /**
   * Owns the size of the inner crew; without the setState below, its buttons would change nothing.
   */
  override state = { total: 5 };

  override render() {
    const { total } = this.state;
    return (
      <Root>
        <gallery-crew
          size={total}
          max={9}
          onsizeChanged={({ detail }) => this.setState({ total: detail.value })}
        >
          All day
        </gallery-crew>
        <p>{'★'.repeat(total)}</p>
      </Root>
    );
  }
}

export const view = `
<h2>A component in markup and in TSX</h2>
<div class="states">
  <figure>
    <figcaption>bound to a view model</figcaption>
    <gallery-crew size="{{size}}" room="{{room}}" on-zq-full="[[announce]]">Early shift</gallery-crew>
    <p>
      <zq-bind-text value="[[size]]"></zq-bind-text> on duty, room for <zq-bind-text value="[[room]]"></zq-bind-text>.
      <zq-bind-text value="[[news]]"></zq-bind-text>
    </p>
    <zq-button-2 label="Send all home" on-click="[[sendHome]]"></zq-button-2>
  </figure>
  <figure>
    <figcaption>rendered by another component</figcaption>
    <gallery-shifts></gallery-shifts>
  </figure>
</div>`;

export default class OwnComponents {
  readonly size = ko.observable(2);
  readonly room = ko.observable<number>();
  readonly news = ko.observable('');

  readonly announce = ({ detail }: CustomEvent<{ size: number }>) =>
    this.news(`All ${detail.size} places are taken.`);

  /**
   * Finds the first crew in the document, the bound one in this view. The change is reported like
   * a click, so size becomes 0 as well.
   */
  readonly sendHome = () => document.querySelector('gallery-crew')?.sendHome();
}
