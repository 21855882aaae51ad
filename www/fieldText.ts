import ko from 'knockout';

/** The text of a field, whose value it becomes only when the user leaves the field. */
export class FieldText {
  readonly value = ko.observable('');
  /** What the user has typed since. */
  readonly typed = ko.observable<string | undefined>();

  constructor() {
    this.value.subscribe(() => this.typed(undefined));
  }

  /** As it stands in the field. */
  read(): string {
    return this.typed() ?? this.value();
  }

  clear(): void {
    this.value('');
    this.typed(undefined);
  }
}
