import type { DataProvider } from 'zqs/zqdataprovider';
import { readBlocks } from 'zqs/zqdataprovider';
import { Logger } from 'zqs/zqlogger';
import type { OptionElement } from 'zqs/zqoption';

/** The fields of a row that hold the parts of an option. */
export interface OptionsKeys {
  label?: string;
  value?: string;
}

/** Gives the content of an option: a node or a text. */
export type OptionRenderer = (context: { data: unknown; index: number }) => Node | string;

interface Source {
  options?: DataProvider<unknown, unknown> | null;
  optionsKeys?: OptionsKeys | null;
  optionRenderer?: OptionRenderer | null;
}

/** Keeps the options of a set in step with a data provider. */
export class OptionsFromData {
  #provider?: DataProvider<unknown, unknown> | null;
  #newest = 0;

  /** @param show puts the options into the set, in place of the earlier ones */
  constructor(
    private readonly getSource: () => Source,
    private readonly show: (options: OptionElement[]) => void,
    private readonly addBusyState: () => () => void,
  ) {}

  /** Follows the provider that the set has now. */
  connect(): void {
    this.disconnect();
    this.#provider = this.getSource().options;
    if (!this.#provider) return;
    for (const type of ['refresh', 'mutate'] as const) this.#provider.addEventListener(type, this.update);
    this.update();
  }

  disconnect(): void {
    this.#newest++;
    for (const type of ['refresh', 'mutate'] as const) this.#provider?.removeEventListener(type, this.update);
    this.#provider = undefined;
  }

  readonly update = async (): Promise<void> => {
    const provider = this.#provider;
    if (!provider) return;
    const number = ++this.#newest;
    const endBusyState = this.addBusyState();
    try {
      const options: OptionElement[] = [];
      for await (const { data } of readBlocks(provider.fetchFirst({ size: -1 }))) {
        for (const row of data) options.push(this.#makeOption(row, options.length));
      }
      if (number === this.#newest) this.show(options);
    } catch (error) {
      Logger.error('The options of a set could not be read: %o', error);
    } finally {
      endBusyState();
    }
  };

  #makeOption(data: unknown, index: number): OptionElement {
    const { optionsKeys, optionRenderer } = this.getSource();
    const row = Object(data) as Record<string, unknown>;
    const option = document.createElement('zq-option');
    option.setAttribute('data-zq-binding-provider', 'none');
    option.value = row[optionsKeys?.value ?? 'value'];
    option.append(optionRenderer?.({ data, index }) ?? String(row[optionsKeys?.label ?? 'label'] ?? ''));
    return option;
  }
}
