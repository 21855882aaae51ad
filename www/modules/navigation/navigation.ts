import ko from 'knockout';
import { Router } from 'zqs/zqrouter';
import { Translations } from 'zqs/zqtranslation';
import type { Role } from '../../launcher';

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

/** The menu that slides in over the screens. It is in the page from the start, and empty until somebody signs in. */
export class NavigationMenu {
  readonly dataSource = ko.observableArray<MenuItem>();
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
    this.dataSource(MENU);
  }

  getText = (item: MenuItem): string => Translations.getTranslatedString(item.name);

  /** Goes to the screen of the chosen item. */
  optionChangeHandler = async (id: string): Promise<void> => {
    this.close();
    // The application may load only after a sign-in, which this menu comes before.
    const { default: App } = await import('../../app');
    App.goTo(id);
  };

  open(): void {
    getDrawer().showModal();
  }

  close = (): void => getDrawer().close();

  /** A tap beside the menu closes it. */
  handleClick = (event: MouseEvent): void => {
    if (event.target === getDrawer()) this.close();
  };
}

function getDrawer(): HTMLDialogElement {
  return document.getElementById('navigation-drawer') as HTMLDialogElement;
}

export default NavigationMenu;
