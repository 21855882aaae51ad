import ko from 'knockout';
import 'zqs/zqselectcombobox';
import App from '../../app';
import template from './choiceRow.html?raw';
import { type Choice, expectChoices } from './choices';
import { coverChoices } from './coverChoices';
import { focusEditor } from './focusEditor';

export type ChoiceEvent = CustomEvent<{ value: string | null }>;

interface ChoiceRowParameters {
  /** The row's word, which is also the key of its text. */
  name: string;
  /** The server's word for what is set. */
  word: ko.Computed<string>;
  /** The name of the row that is being edited. */
  editing: ko.Observable<string>;
  options: ko.ObservableArray<Choice>;
  value: ko.Observable<string>;
  edit(): void;
  changed(event: ChoiceEvent): void;
}

/** A row of a record that a tap turns into a field with the words to choose from. */
class ChoiceRow {
  readonly App = App;
  readonly coverChoices = coverChoices;
  readonly name: string;
  readonly word: ko.Computed<string>;
  readonly options: ko.ObservableArray<Choice>;
  readonly value: ko.Observable<string>;
  readonly edit: () => void;
  readonly changed: (event: ChoiceEvent) => void;
  readonly isEditing: ko.PureComputed<boolean>;
  readonly #subscription: ko.Subscription;
  readonly validators = [expectChoices(() => this.options.peek())];

  constructor({ name, word, editing, options, value, edit, changed }: ChoiceRowParameters, element: Element) {
    this.name = name;
    this.word = word;
    this.options = options;
    this.value = value;
    this.edit = edit;
    this.changed = changed;
    this.isEditing = ko.pureComputed(() => editing() === name);
    this.#subscription = this.isEditing.subscribe((isEditing) => {
      // The editor of another row may have opened.
      if (isEditing || !editing.peek()) focusEditor(element);
    });
  }

  dispose(): void {
    this.#subscription.dispose();
  }
}

ko.components.register('choice-row', {
  template,
  viewModel: {
    createViewModel: (parameters: ChoiceRowParameters, { element }: { element: Node }) =>
      new ChoiceRow(parameters, element as Element),
  },
  synchronous: true,
});
