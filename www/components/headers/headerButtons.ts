import App from '../../app';

/** A button of the page's header. */
export interface HeaderButton {
  action(): void;
  /** The style classes of its icon. */
  icons: string;
  /** For screen readers, since only the icon shows. */
  label: string;
  hidden?: boolean;
}

/** Opens the navigation menu; on the screens that the menu leads to. */
export function makeMenuButton(): HeaderButton {
  return {
    action: () => App.showNavigation(),
    icons: 'icon icon-hamburger',
    label: App.getTranslatedText('menu'),
  };
}

/** Goes back to the screen before; on all others. */
export function makeBackButton(): HeaderButton {
  return {
    action: () => history.back(),
    icons: 'icon icon-left-arrow',
    label: App.getTranslatedText('back'),
  };
}
