import ko from 'knockout';
import 'zqs/zqbutton';
import { Translations } from 'zqs/zqtranslation';
import { focusScreen } from '../../focusScreen';
import template from './loadNotice.html?raw';

interface LoadNoticeParameters {
  /** Lists show their first loading by themselves. */
  loading: ko.Observable<boolean> | ko.PureComputed<boolean>;
  /** Why it could not be loaded; empty while nothing is wrong. */
  failure: ko.Observable<string>;
  /** Loads it again. */
  retry(): unknown;
  /** The key of what the button for that is called. Default: "tryAgain". */
  retryText?: ko.Observable<string>;
  /** What to say when there turns out to be nothing; empty where there is something. */
  empty?: ko.Computed<string>;
  /** Where there is nothing, what to do to find something: the key of its name, and a function that does it. */
  wayOn?: { text: string; go(): unknown };
}

/** Stands in the place of what a screen loads: that it loads, or why nothing came, with a way to try again. */
class LoadNotice {
  readonly loading: LoadNoticeParameters['loading'];
  readonly failure: ko.Observable<string>;
  readonly emptyText: ko.PureComputed<string>;
  readonly retryText: ko.Observable<string>;
  readonly wayOn: LoadNoticeParameters['wayOn'];

  constructor(private readonly parameters: LoadNoticeParameters) {
    this.loading = parameters.loading;
    this.failure = parameters.failure;
    this.retryText = parameters.retryText ?? ko.observable('tryAgain');
    this.wayOn = parameters.wayOn;
    this.emptyText = ko.pureComputed(() =>
      this.loading() || this.failure() ? '' : (parameters.empty?.() ?? ''),
    );
  }

  getText = (key: string): string => Translations.getTranslatedString(key);

  tryAgain = (): void => {
    this.parameters.retry();
    // The button that had it has gone.
    focusScreen();
  };
}

// Built into the page, since it also says that other parts could not be loaded.
ko.components.register('load-notice', { template, viewModel: LoadNotice, synchronous: true });
