import ko from 'knockout';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import type { Kind } from './productionReport';

const converter = new IntlNumberConverter();

/** One quantity of a plan: its total, and what is to be added to it. */
export class Quantity {
  /** The plan's total. */
  readonly current = ko.observable<number | undefined>();
  readonly added = ko.observable<number | null>(0);
  /** What stands in the field. It becomes `added` when the user leaves the field. */
  readonly typed = ko.observable<string | undefined>();
  readonly reason = ko.observable('');
  readonly details = ko.observable('');
  /** The key of its name. */
  readonly name: string;
  /** Whether there is an amount, also while it is being typed. */
  readonly hasAmount = ko.pureComputed(() => (this.added() ?? 0) > 0 || readAmount(this.typed()) > 0);

  constructor(readonly kind: Kind) {
    this.name = `${kind}Quantity`;
  }

  /** The fields that explain the amount, with the keys of their names and of what screen readers say. */
  get texts(): { name: string; label: string; value: ko.Observable<string> }[] {
    if (this.kind === 'actual') return [];
    const Kind = this.kind === 'reject' ? 'Reject' : 'Scrap';
    return [
      { name: `${this.kind}Reason`, label: `enter${Kind}Reason`, value: this.reason },
      { name: `${this.kind}Details`, label: `enter${Kind}Details`, value: this.details },
    ];
  }
}

function readAmount(text: string | undefined): number {
  try {
    return Number(converter.parse(text ?? '') ?? 0);
  } catch {
    return 0;
  }
}
