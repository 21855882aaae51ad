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
import type { SliderRange } from './slider/slider-values';
import { SliderWidget } from './slider/slider-widget';

export type { SliderRange, SliderWidget };

interface CommonProps extends EditableValueProps {
  /** The least number. Default: 0. */
  min?: number | null;
  /** The greatest number. Where no step meets it, the slider ends at the next one. Default: 100. */
  max?: number | null;
  /** What lies between two numbers that can be chosen. Default: 1. */
  step?: number | null;
  /** Default: "horizontal". */
  orientation?: 'horizontal' | 'vertical';
}

export interface SliderProps extends CommonProps {
  /** Whether the bar is filled up to the thumb, from there on, or not at all. Default: "fromMin". */
  type?: 'fromMin' | 'fromMax' | 'single';
  /** Where the thumb is. */
  value?: number | null;
  onValueChanged?: PropertyChanged<number>;
  /** Where the thumb is while the user moves it. */
  onTransientValueChanged?: ReadOnlyPropertyChanged<number | null>;
}

export interface RangeSliderProps extends CommonProps {
  /** Where the thumbs are. */
  value?: SliderRange | null;
  onValueChanged?: PropertyChanged<SliderRange>;
  /** Where the thumbs are while the user moves one. */
  onTransientValueChanged?: ReadOnlyPropertyChanged<SliderRange | null>;
}

__registerWidget('zq.zqSlider', EditableValueWidget, SliderWidget);

declare global {
  interface TorvikComponents {
    /** Sets a number by moving a thumb. */
    'zq-slider': { props: SliderProps; methods: EditableValueMethods };
    /** Sets the two ends of a range by moving their thumbs. */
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
  _WIDGET_NAME: 'zqSlider',
  _INNER_ELEM: 'input',
  _ALIASED_PROPS: { ...ALIASED_PROPS, transientValue: 'rawValue' },
  _WATCHED_ATTRS: ['aria-label'],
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
    extension: EXTENSION,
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
    extension: EXTENSION,
  },
});
