import type { ConverterInstance, ConverterOption } from 'zqs/zqconverter';
import { ConverterUtils } from 'zqs/zqconverterutils';
import { Logger } from 'zqs/zqlogger';
import { Translations } from 'zqs/zqtranslation';
import { ConverterError } from 'zqs/zqvalidation-error';
import { isPromise, type MaybePromise } from './maybe-promise';

/** A field's converter as the page gives it: it may still have to load. */
export type ConverterChoice = MaybePromise<ConverterOption | null | undefined>;

/** Stands in for a converter that could not be loaded: values show as they are, and nothing can be read. */
const UNREADABLE: ConverterInstance = {
  parse() {
    throw new ConverterError(
      Translations.getTranslatedString('zq-message.error'),
      Translations.getTranslatedString('zq-converter.detail'),
    );
  },
};

interface Loading {
  converter: Promise<ConverterInstance | null>;
  /** Also called when the choice has been replaced, so that nobody waits for what may never come. */
  settle(converter: MaybePromise<ConverterInstance | null>): void;
}

/** Makes the converter that a field was given, and keeps it. */
export class ConverterSource {
  #converter?: ConverterInstance | null;
  #loading?: Loading;

  /** @param getChoice gives the field's choice as it is now */
  constructor(private readonly getChoice: () => ConverterChoice) {}

  /** The promise of a converter that loads is always fulfilled, with the one that the field has by then. */
  get(): MaybePromise<ConverterInstance | null> {
    if (this.#converter !== undefined) return this.#converter;
    const choice = this.getChoice();
    if (!isPromise(choice)) {
      this.#converter = ConverterUtils.getConverterInstance(choice);
      return this.#converter;
    }
    this.#loading ??= this.#load(choice);
    return this.#loading.converter;
  }

  /** Forgets the converter: the next one is made anew, in the page's locale. */
  reset(): void {
    const outdated = this.#loading;
    this.#converter = undefined;
    this.#loading = undefined;
    outdated?.settle(this.get());
  }

  #load(choice: Promise<ConverterOption | null | undefined>): Loading {
    let settle!: Loading['settle'];
    const converter = new Promise<ConverterInstance | null>((resolve) => {
      settle = resolve;
    });
    const loading = { converter, settle };
    read(choice).then((loaded) => {
      if (this.#loading !== loading) return;
      this.#converter = loaded;
      this.#loading = undefined;
      settle(loaded);
    });
    return loading;
  }
}

async function read(choice: Promise<ConverterOption | null | undefined>): Promise<ConverterInstance | null> {
  try {
    return ConverterUtils.getConverterInstance(await choice);
  } catch (error) {
    Logger.error('A converter could not be loaded: %o', error);
    return UNREADABLE;
  }
}
