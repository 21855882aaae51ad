import { clamp } from 'zqs/zqcore-base';
import type { BaseAxisInfo } from './base-axis-info';

// biome-ignore lint/suspicious/noExplicitAny: a class that is extended by a function may take any arguments
type AxisInfoClass = abstract new (...parameters: any[]) => BaseAxisInfo;

/** The drawing surface can still show what is this many lengths of the axis away. */
const MAX_LENGTHS = 1000;

export interface AxisData {
  isLog: boolean;
  min: number;
  max: number;
  step: number;
  numSteps: number;
}

/**
 * Adds numbers to an axis. All calculations are made with linear values: on a logarithmic axis these are the powers of
 * ten. The constructor of the class that results sets the declared fields; those of the ticks may stay 0, and are then
 * worked out.
 */
export function DataAxisInfoMixin<B extends AxisInfoClass>(AxisInfo: B) {
  abstract class DataAxisInfo extends AxisInfo {
    declare IsLog: boolean;
    /** Where the visible part of the axis begins and ends, in pixels. */
    declare MinCoord: number;
    declare MaxCoord: number;
    /** The visible part. */
    declare LinearMinValue: number;
    declare LinearMaxValue: number;
    /** All that the visible part can be moved over. */
    declare LinearGlobalMin: number;
    declare LinearGlobalMax: number;
    declare MajorIncrement: number;
    /** Of the visible part. The last increment may be cut. */
    declare MajorTickCount: number;
    declare MinorIncrement: number;
    /** In each major increment. */
    declare MinorTickCount: number;
    /** By how much sums of increments may miss a value. */
    declare MAJOR_TICK_INCREMENT_BUFFER: number;
    declare MINOR_TICK_COUNT: number;
    declare _minMajorIncrement: number;

    /** Where bars and areas begin. */
    getBaselineCoord(): number | null {
      return this.IsLog ? this.MinCoord : this.getBoundedCoordAt(0);
    }

    getUnboundedValAt(coord: number | null): number | null {
      if (coord === null) return null;
      const ratio = (coord - this.MinCoord) / (this.MaxCoord - this.MinCoord);
      return this.linearToActual(this.LinearMinValue + ratio * (this.LinearMaxValue - this.LinearMinValue));
    }

    /** Null for what a logarithmic axis can't show. */
    getUnboundedCoordAt(value: number | null): number | null {
      return this.GetUnboundedCoordAt(this.actualToLinear(value));
    }

    GetUnboundedCoordAt(linearValue: number | null): number | null {
      if (linearValue === null) return null;
      const range = this.LinearMaxValue - this.LinearMinValue;
      const ratio = range === 0 ? 0 : (linearValue - this.LinearMinValue) / range;
      const bounded = clamp(ratio, -MAX_LENGTHS, MAX_LENGTHS);
      return this.MinCoord + bounded * (this.MaxCoord - this.MinCoord);
    }

    /** Works out what isn't set of the ticks. @param scaleUnit the increment that suits the axis */
    CalcMajorMinorIncr(scaleUnit: number): void {
      const range = this.LinearMaxValue - this.LinearMinValue;
      this.MajorIncrement ||= this.MajorTickCount
        ? range / this.MajorTickCount
        : Math.max(scaleUnit, this._minMajorIncrement);
      this.MajorTickCount ||= this.#roundUpNearly(range / this.MajorIncrement);
      this.MinorTickCount ||= this.#countMinorTicks();
      this.MinorIncrement ||= this.MajorIncrement / this.MinorTickCount;
    }

    linearToActual(value: number | null): number | null {
      return value !== null && this.IsLog ? 10 ** value : value;
    }

    actualToLinear(value: number | null): number | null {
      if (value === null || !this.IsLog) return value;
      return value > 0 ? Math.log10(value) : null;
    }

    getAxisData(): AxisData {
      return {
        isLog: this.IsLog,
        min: this.LinearGlobalMin,
        max: this.LinearGlobalMax,
        step: this.MajorIncrement,
        numSteps: this.MajorTickCount,
      };
    }

    /** Three increments of 0.1 may be a little less than 0.3, but they are three. */
    #roundUpNearly(count: number): number {
      const whole = Math.ceil(count);
      return whole - count < this.MAJOR_TICK_INCREMENT_BUFFER ? whole : count;
    }

    #countMinorTicks(): number {
      if (this.MinorIncrement) return this.MajorIncrement / this.MinorIncrement;
      return this.IsLog ? this.MajorIncrement : this.MINOR_TICK_COUNT;
    }
  }
  return DataAxisInfo;
}
