import type { PlainRecord } from 'zqs/zqcore-base';
import { type ChoiceSource, findOptions, type QueryResult, type ValueOption } from './choices';
import { type OptionsKeys, toChoices } from './option-records';

/** What the page's function is asked: for the choices that fit a term, or for those of some values. */
export interface ChoicesRequest {
  term?: string;
  value?: readonly unknown[];
}

export type FetchChoices = (request: ChoicesRequest) => Promise<readonly unknown[] | null | undefined>;

/** Choices that a function of the page finds. */
export class RemoteChoices implements ChoiceSource {
  /** @param context what the function gets beside its request */
  constructor(
    private readonly fetch: FetchChoices,
    private readonly keys: OptionsKeys | undefined,
    private readonly context: PlainRecord,
  ) {}

  async query(term: string): Promise<QueryResult> {
    return { choices: await this.#ask({ term }) };
  }

  async find(value: readonly unknown[]): Promise<ValueOption[]> {
    return findOptions(await this.#ask({ value }), value);
  }

  async #ask(request: ChoicesRequest) {
    return toChoices((await this.fetch({ ...this.context, ...request })) ?? [], this.keys);
  }
}
