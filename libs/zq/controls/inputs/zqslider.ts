/** `zq-slider` and `zq-range-slider`: a number, or two, along a bar. */
import {
  __registerWidget,
  CustomElementBridge,
  type MetadataOf,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
  EditableValueWidget,
} from 'zqs/zqeditablevalue';
import { SliderWidget } from './slider/slider-widget';

export { SliderWidget };

interface CommonProps extends EditableValueProps {
  /** The least and the greatest number. Default: 0 and 100. */
  min?: number | null;
  max?: number | null;
  /** What lies between two numbers that can be chosen. Default: 1. */
  step?: number | null;
  orientation?: 'horizontal' | 'vertical';
}

export interface SliderProps extends CommonProps {
  /** Which part of the bar the value takes: from the least number, from the greatest one, or none. */
  type?: 'fromMin' | 'fromMax' | 'single';
  value?: number | null;
  onValueChanged?: PropertyChanged<number | null>;
  /** Where the user is moving the thumb. */
  onTransientValueChanged?: ReadOnlyPropertyChanged<number | null>;
}

/** The two ends of a range; null for one that isn't set. */
export interface SliderRange {
  start: number | null;
  end: number | null;
}

export interface RangeSliderProps extends CommonProps {
  value?: SliderRange | null;
  onValueChanged?: PropertyChanged<SliderRange | null>;
  onTransientValueChanged?: ReadOnlyPropertyChanged<SliderRange | null>;
}

/** The same with two thumbs, whose value is a record. */
class RangeSliderWidget extends SliderWidget {
  static override options: object = { type: 'range', value: { start: null, end: null } };

  override _toValues(value: unknown): (number | null)[] {
    const { start = null, end = null } = Object(value) as Partial<SliderRange>;
    return [start, end];
  }

  override _fromValues([start, end]: (number | null)[]): SliderRange {
    return { start, end };
  }
}

__registerWidget('zq.zqSlider', EditableValueWidget, SliderWidget);
__registerWidget('zq.zqRangeSlider', SliderWidget, RangeSliderWidget);

declare global {
  interface TorvikComponents {
    'zq-slider': { props: SliderProps; methods: EditableValueMethods };
    'zq-range-slider': { props: RangeSliderProps; methods: EditableValueMethods };
  }
}

const PROPERTIES: MetadataOf<CommonProps>['properties'] = {
  ...EDITABLE_VALUE_PROPERTIES,
  min: { type: 'number|null' },
  max: { type: 'number|null' },
  step: { type: 'number|null' },
  orientation: { type: 'string', enumValues: ['horizontal', 'vertical'] },
};

const EXTENSION = {
  _INNER_ELEM: 'input',
  _ALIASED_PROPS: { ...ALIASED_PROPS, transientValue: 'rawValue' },
};

CustomElementBridge.register('zq-slider', {
  metadata: {
    properties: {
      ...PROPERTIES,
      type: { type: 'string', enumValues: ['fromMin', 'fromMax', 'single'] },
      value: { type: 'number|null', writeback: true },
      transientValue: { type: 'number|null', writeback: true, readOnly: true },
    },
    methods: EDITABLE_VALUE_METHODS,
    slots: { contextMenu: {} },
    extension: { ...EXTENSION, _WIDGET_NAME: 'zqSlider' },
  },
});

CustomElementBridge.register('zq-range-slider', {
  metadata: {
    properties: {
      ...PROPERTIES,
      value: { type: 'object', writeback: true },
      transientValue: { type: 'object', writeback: true, readOnly: true },
    },
    methods: EDITABLE_VALUE_METHODS,
    slots: { contextMenu: {} },
    extension: { ...EXTENSION, _WIDGET_NAME: 'zqRangeSlider' },
  },
});
