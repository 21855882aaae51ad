/** `zq-train`: the steps of a process, with the one that the user is at. */
import {
  __registerWidget,
  type Action,
  BaseComponent,
  type CancelableAction,
  type ComponentOptions,
  CustomElementBridge,
  type OptionFlags,
  type OwnProperties,
  type PropertyChanged,
} from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';
import { skipScroller } from 'zqs/zqkeyboardfocus-utils';
import { type TrainStep, TrainStop } from './train-stop';

export type { TrainStep };

/** What the events of a selection tell. */
export interface StepChange {
  fromStep?: TrainStep;
  toStep?: TrainStep;
  optionMetadata: { writeback: 'shouldWrite' | 'shouldNotWrite' };
}

export interface TrainProps {
  /** The steps in their order. */
  steps?: TrainStep[];
  /** The id of the step that the user is at. */
  selectedStep?: string;
  onSelectedStepChanged?: PropertyChanged<string>;
  /** The same, for pages that don't use `selectedStep`. */
  selected?: string;
  onSelectedChanged?: PropertyChanged<string>;
  /** Raised before a step is left. Listeners may cancel it. */
  onZqBeforeDeselect?: CancelableAction<StepChange>;
  /** Raised before a step is gone to. Listeners may cancel it. */
  onZqBeforeSelect?: CancelableAction<StepChange>;
  /** A step was left. */
  onZqDeselect?: Action<StepChange>;
  /** A step was gone to. */
  onZqSelect?: Action<StepChange>;
}

export interface TrainMethods {
  /** The step of an id. */
  getStep(id: string): TrainStep | null;
}

type TrainOptions = ComponentOptions & OwnProperties<TrainProps>;

/** What holds the step that the user is at. */
const STEP_OPTIONS = ['selectedStep', 'selected'] as const;
type StepOption = (typeof STEP_OPTIONS)[number];

class TrainWidget extends BaseComponent implements TrainMethods {
  static override options: Partial<TrainOptions> = { steps: [] };
  declare options: TrainOptions;
  declare _list: HTMLElement;
  declare _stops: TrainStop[];

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._stops = [];
    this._list = document.createElement('ol');
    this._list.className = 'zq-train-steplist';
    skipScroller(this._list);
    // A group, so that the page can name it.
    this.element.attr('role', 'group').addClass('zq-train zq-component').append(this._list);
    this._showSteps();
  }

  override _destroy(): void {
    this._list.remove();
    super._destroy();
  }

  _getSteps(): TrainStep[] {
    return this.options.steps ?? [];
  }

  getStep(id: string): TrainStep | null {
    return this._getSteps().find((step) => step.id === id) ?? null;
  }

  _getSelectedId(): string | undefined {
    return this.options.selectedStep ?? this.options.selected;
  }

  _showSteps(): void {
    const steps = this._getSteps();
    const selectedIndex = steps.findIndex(({ id }) => id === this._getSelectedId());
    while (this._stops.length > steps.length) this._stops.pop()?.element.remove();
    steps.forEach((step, index) => {
      this._stops[index] ??= this._addStop(index);
      this._stops[index].show(step, { index, selectedIndex, isLast: index === steps.length - 1 });
    });
    this._scrollTo(this._stops[selectedIndex]);
  }

  /** Where there is no room for all steps, the line of them scrolls. */
  _scrollTo(stop?: TrainStop): void {
    if (!stop) return;
    const [list, target] = [this._list, stop.element].map((element) => element.getBoundingClientRect());
    this._list.scrollLeft += target.left + target.width / 2 - (list.left + list.width / 2);
  }

  _addStop(index: number): TrainStop {
    const stop = new TrainStop();
    const link = $(stop.link) as JQuery;
    this._focusable({ element: link, applyHighlight: true });
    this._AddHoverable(link);
    this._AddActiveable(link);
    this._list.append(stop.element);
    // Enter on a link is a click too.
    stop.link.addEventListener('click', (event) => {
      event.preventDefault();
      const step = this._getSteps()[index];
      if (!step.disabled) this._select(step.id, event);
    });
    return stop;
  }

  /**
   * Moves to another step, unless a listener objects. Without an event it is the page that moves.
   * @param names the options that hold the step where none has been selected yet: the page may be bound to either
   */
  _select(id: string, event?: Event, names: readonly StepOption[] = STEP_OPTIONS): void {
    const previousId = this._getSelectedId();
    if (id === previousId) return;
    const fromStep = this.getStep(previousId ?? '');
    const change: StepChange = {
      fromStep: fromStep ?? undefined,
      toStep: this.getStep(id) ?? undefined,
      optionMetadata: { writeback: event ? 'shouldWrite' : 'shouldNotWrite' },
    };
    const isAllowed =
      this._trigger('beforeDeselect', event, change) && this._trigger('beforeSelect', event, change);
    if (!isAllowed) return;
    if (fromStep) fromStep.visited = true;
    this._trigger('deselect', event, change);
    const flags: OptionFlags = {
      _context: { originalEvent: event, internalSet: true, writeback: Boolean(event) },
    };
    const used = STEP_OPTIONS.filter((name) => this.options[name]);
    for (const name of used.length > 0 ? used : names) super._setOption(name, id, flags);
    this._showSteps();
    this._trigger('select', event, change);
  }

  override _setOption(name: string, value: unknown, flags: OptionFlags = {}): this {
    const isStep = name === 'selectedStep' || name === 'selected';
    if (isStep && value) {
      this._select(value as string, undefined, [name]);
      return this;
    }
    const step = isStep && this.options[name];
    super._setOption(name, value, flags);
    // The other one may hold the same step because the user has chosen it.
    const others = step ? STEP_OPTIONS.filter((each) => this.options[each] === step) : [];
    for (const other of others) super._setOption(other, value, { _context: { internalSet: true } });
    this._showSteps();
    return this;
  }
}

declare global {
  interface TorvikComponents {
    /** The steps of something that goes on over several screens. */
    'zq-train': {
      props: TrainProps;
      methods: TrainMethods & Pick<BaseComponent, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

__registerWidget('zq.zqTrain', BaseComponent, TrainWidget);
CustomElementBridge.register('zq-train', {
  metadata: {
    properties: {
      steps: { type: 'Array<object>' },
      selectedStep: { type: 'string', writeback: true },
      selected: { type: 'string', writeback: true },
    },
    events: {
      zqBeforeDeselect: { cancelable: true },
      zqBeforeSelect: { cancelable: true },
      zqDeselect: {},
      zqSelect: {},
    },
    methods: { getNodeBySubId: {}, getSubIdByNode: {}, getStep: {}, refresh: {} },
    slots: { contextMenu: {} },
    extension: { _WIDGET_NAME: 'zqTrain' },
  },
});
