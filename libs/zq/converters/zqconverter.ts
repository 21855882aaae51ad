import { ZqObject } from 'zqs/zqcore-base';

/**
 * Turns a value into the text that the user sees, and a typed text back into a value. What fails throws a
 * `ConverterError`. A converter never changes: for other options, make another one.
 */
export abstract class Converter<V = unknown, O extends object = object> extends ZqObject {
  declare private options: O;

  constructor(options?: O | null) {
    super(options);
  }

  override Init(options?: O | null): void {
    super.Init();
    this.options = options ?? ({} as O);
  }

  /** The text for a value; "" for an absent one. */
  abstract format(value: V | null | undefined): string;

  /** The value of a text; null for an absent or empty one. */
  abstract parse(text: string | null | undefined): V | null;

  /** The options that the converter was made with. */
  getOptions(): O {
    return this.options;
  }

  /** The options in force, with what the current locale adds. */
  resolvedOptions(): O {
    return { ...this.options };
  }

  /** Whether a character only separates groups of digits. Converters of numbers know. */
  __isGroupSign?(character: string): boolean;

  /** An example of what to type, or "". */
  getHint(): string {
    return '';
  }
}
ZqObject.createSubclass(Converter, ZqObject, 'zq.Converter');

/** An object that formats or parses. One of an application's own may lack what it has no use for. */
export type ConverterInstance = Partial<Converter>;

/** How components take a converter: as an instance, or by the type name that it is registered under. */
export type ConverterOption = ConverterInstance | string | { type: string; options?: object };
