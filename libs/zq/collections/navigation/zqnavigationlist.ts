/** `zq-navigation-list` and `zq-tab-bar`: places and tabs, of which one is selected. */
import './navigation-list/navigation-list-widget';

export type {
  NavigationListMethods,
  NavigationListProps,
  TabBarProps,
  TabDeselection,
} from './navigation-list/navigation-list-options';
