import ko from 'knockout';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { NumberRangeValidator } from 'zqs/zqvalidator-numberrange';
import { FieldText } from '../../fieldText';
import type { Kind } from './productionReport';

const converter = new IntlNumberConverter();

/** Writes no group signs into the fields: what is left of them after a correction would read as decimal ones. */
const fieldConverter = new IntlNumberConverter({ useGrouping: false, maximumFractionDigits: 10 });

/** What screen readers call the fields of the amounts. */
const FIELD_LABELS: Record<Kind, string> = {
  actual: 'actualQuantity',
  reject: 'enterRejectQuanity',
  scrap: 'enterScrapQuanity',
};

/** One quantity of a plan: its total, and what is to be added to it. */
export class Quantity {
  /** The plan's total. */
  readonly current = ko.observable<number | undefined>();
  /** Null as long as nothing was entered, so that the field is empty for the first digit. */
  readonly added = ko.observable<number | null>(null);
  /** What stands in the field, until it becomes `added` when the user leaves the field. */
  readonly typed = ko.observable<string | undefined>();
  readonly #entered = ko.pureComputed(() => readAmount(this.typed()) ?? this.added() ?? 0);
  /** What is to be added by what can be seen now. */
  readonly amount = ko.pureComputed(() => this.#entered() || 0);
  /** Whether something else than an amount stands in the field, which says so. */
  readonly isWrong = ko.pureComputed(() => Number.isNaN(this.#entered()));
  readonly converter = fieldConverter;
  /** Nobody needs to be told beforehand that amounts begin at 0. */
  readonly validators = [new NumberRangeValidator({ min: 0, hint: { min: '' } })];
  readonly reason = new FieldText();
  readonly details = new FieldText();
  /** The key of its name. */
  readonly name: string;
  /** The key of what screen readers call its field. */
  readonly label: string;

  constructor(readonly kind: Kind) {
    this.name = `${kind}Quantity`;
    this.label = FIELD_LABELS[kind];
    this.added.subscribe(() => this.typed(undefined));
  }

  /** Empties its fields, also of what was typed and has not become a value. */
  clear(): void {
    this.added(null);
    this.typed(undefined);
    this.reason.clear();
    this.details.clear();
  }

  /** The fields that explain the amount, with the keys of their names and of what screen readers say. */
  get texts(): { name: string; label: string; field: FieldText }[] {
    if (this.kind === 'actual') return [];
    const Kind = this.kind === 'reject' ? 'Reject' : 'Scrap';
    return [
      { name: `${this.kind}Reason`, label: `enter${Kind}Reason`, field: this.reason },
      { name: `${this.kind}Details`, label: `enter${Kind}Details`, field: this.details },
    ];
  }
}

/** Writes an amount as the fields take it. */
export function writeAmount(amount: number): string {
  return converter.format(amount);
}

/** Gives NaN for what is no amount. */
function readAmount(text: string | undefined): number | undefined {
  if (text === undefined) return undefined;
  try {
    const amount = Number(converter.parse(text) ?? 0);
    return amount >= 0 ? amount : Number.NaN;
  } catch {
    return Number.NaN;
  }
}
