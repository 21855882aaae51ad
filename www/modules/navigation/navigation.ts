import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { DomUtils } from 'zqs/zqdomutils';
import { Router } from 'zqs/zqrouter';
import { Translations } from 'zqs/zqtranslation';
import type { Application } from '../../app';
import type { Role } from '../../launcher';
import { ignoreSecondTap } from '../../screenRegion';
import { coverScreen } from '../../way';

interface MenuItem {
  /** The state that it leads to. */
  id: string;
  /** The key of its text. */
  name: string;
  iconClass: string;
}

const MENU: MenuItem[] = [
  { id: 'orgs', name: 'orgs', iconClass: 'icon-organization' },
  { id: 'map', name: 'dravelin', iconClass: 'icon-map' },
  { id: 'incidentSearch', name: 'incidents', iconClass: 'icon-incidents' },
  { id: 'workOrderSearch', name: 'workOrders', iconClass: 'icon-work-orders' },
  { id: 'about', name: 'about', iconClass: 'icon-about' },
];

/** What shows the focus as for the keyboard. */
const FRAMED = 'zq-focus-highlight';

/** The menu that slides in over the screens. It is in the page from the start, and empty until somebody signs in. */
export class NavigationMenu {
  readonly #items = ko.observableArray<MenuItem>();
  readonly dataSource = new ArrayDataProvider(this.#items, { keyAttributes: 'id' });
  /** The screen that is shown, also when the user came to it another way. */
  readonly selection = ko.observable<string | undefined>();
  readonly roleName = ko.observable('');

  constructor() {
    Router.rootInstance.stateId.subscribe((id) => {
      this.selection(id);
      // The phone's back button leads to another screen also while the menu is open.
      this.close();
    });
  }

  setRole(role: Role): void {
    this.roleName(Translations.getTranslatedString(role.toLowerCase()));
    this.#items(MENU);
  }

  getText = (item: MenuItem): string => Translations.getTranslatedString(item.name);

  optionChangeHandler = ({ detail: { value: id } }: CustomEvent<{ value: string | null }>): void => {
    if (id && id !== this.selection.peek()) this.#goTo(id);
  };

  /**
   * The item of the present screen leads back to it. A list then shows what is new; what could not be loaded is tried
   * once more.
   */
  tapAgain = async (id: string): Promise<void> => {
    if (id !== this.selection.peek()) return;
    const app = await this.#goTo(id);
    app.chosenAgain.notifySubscribers(id);
  };

  async #goTo(id: string): Promise<Application> {
    this.close();
    ignoreSecondTap(document.getElementById('page-container') as HTMLElement);
    // The application may load only after a sign-in, which this menu comes before.
    const { default: App } = await import('../../app');
    App.goTo(id);
    return App;
  }

  open(): void {
    const drawer = getDrawer();
    drawer.showModal();
    unframeAfterTap();
    drawer.addEventListener('close', coverScreen(this.close), { once: true });
  }

  close = (): void => {
    const drawer = getDrawer();
    if (!drawer.open) return;
    drawer.close();
    unframeAfterTap();
  };

  /** A tap beside the menu closes it. */
  handleClick = (event: MouseEvent): void => {
    if (event.target === getDrawer()) this.close();
  };
}

function getDrawer(): HTMLDialogElement {
  return document.getElementById('navigation-drawer') as HTMLDialogElement;
}

/**
 * Takes the keyboard's frame off what the menu has just given the focus to, unless a key was pressed. Safari always
 * shows it there, other browsers wherever the focus had one before.
 */
function unframeAfterTap(): void {
  if (!DomUtils.recentPointer()) return;
  document.activeElement?.closest(`.${FRAMED}`)?.classList.remove(FRAMED);
}

export default NavigationMenu;
