/** How buttons of every form look, said in style classes. */
import { Components, type MetadataOf } from 'zqs/zqcomponentcore';
import { ThemeUtils } from 'zqs/zqthemeutils';

/** The visual weight of a button, from none to most. */
export type Chroming = 'borderless' | 'half' | 'outlined' | 'full' | 'solid';

/** "icons" shows only the icons and "label" only the text; "all" shows both. */
export type ButtonDisplay = 'all' | 'icons' | 'label';

export interface ButtonLook {
  /** Shows only the icons or only the text; "all" shows both. The text of an icon button becomes its tooltip. */
  display?: ButtonDisplay;
  /** The visual weight. By default that of the toolbar or button set around it, else the theme's. */
  chroming?: Chroming;
  /** Whether it does nothing. Default: false. */
  disabled?: boolean;
}

/** What buttons and button sets have in common. */
export const LOOK_PROPERTIES: MetadataOf<ButtonLook>['properties'] = {
  display: { type: 'string', enumValues: ['all', 'icons', 'label'], value: 'all' },
  chroming: { type: 'string', enumValues: ['borderless', 'full', 'half', 'outlined', 'solid'] },
  disabled: { type: 'boolean', value: false },
};

/** The class of each chroming. Applications may pass anything, so it is read with `getChromingClass`. */
export const _chromingMap: Record<Chroming, string> = {
  borderless: 'zq-button-borderless-chrome',
  half: 'zq-button-half-chrome',
  outlined: 'zq-button-outlined-chrome',
  full: 'zq-button-full-chrome',
  solid: 'zq-button-solid-chrome',
};

const CHROMING_CLASSES = Object.values(_chromingMap);
const DISPLAY_CLASSES = {
  text: 'zq-button-text-only',
  icons: 'zq-button-icons-only',
  icon: 'zq-button-icon-only',
  textAndIcons: 'zq-button-text-icons',
  textAndStart: 'zq-button-text-icon-start',
  textAndEnd: 'zq-button-text-icon-end',
};

export function getChromingClass(chroming?: string | null): string {
  return chroming && Object.hasOwn(_chromingMap, chroming)
    ? _chromingMap[chroming as Chroming]
    : _chromingMap[getThemeChroming('button')];
}

/** The weight that the theme gives to the buttons or toolbars which say none. */
export function getThemeChroming(family: 'button' | 'toolbar'): Chroming {
  const [value] = ThemeUtils.getCachedCSSVarValues([`--zq-private-${family}-global-chroming-default`]);
  return Object.hasOwn(_chromingMap, value) ? (value as Chroming) : 'outlined';
}

/** Containers that hand their chroming down. */
const CONTAINERS = ['zqButtonset', 'zqToolbar']
  .map((name) => `[${Components._ZQ_CONTAINER_ATTR}="${name}"]`)
  .join();

/** The chroming for a button or button set that has none of its own. */
export function inheritChroming(element: Element): Chroming {
  const container = element.parentElement?.closest(CONTAINERS);
  const getOption = container && Components.__GetWidgetConstructor(container);
  return (getOption?.('option', 'chroming') as Chroming | undefined) ?? getThemeChroming('button');
}

export function _getDisplayOptionClass(
  display: string | undefined,
  hasStartIcon: boolean,
  hasEndIcon: boolean,
): string {
  if (display === 'label' || !(hasStartIcon || hasEndIcon)) return DISPLAY_CLASSES.text;
  const hasBoth = hasStartIcon && hasEndIcon;
  if (display === 'icons') return hasBoth ? DISPLAY_CLASSES.icons : DISPLAY_CLASSES.icon;
  if (hasBoth) return DISPLAY_CLASSES.textAndIcons;
  return hasStartIcon ? DISPLAY_CLASSES.textAndStart : DISPLAY_CLASSES.textAndEnd;
}

/** Puts the two classes that depend on a button's options in place of the earlier ones. */
export function setLookClasses(root: Element, chromingClass: string, displayClass?: string): void {
  root.classList.remove(...CHROMING_CLASSES, ...Object.values(DISPLAY_CLASSES));
  root.classList.add(chromingClass, ...(displayClass ? [displayClass] : []));
}
