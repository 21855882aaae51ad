import ko from 'knockout';
import { Context } from 'zqs/zqcontext';
import $ from 'zqs/zqjquery';
import type { ModuleConfig } from 'zqs/zqmodule';
import { ModuleAnimations } from 'zqs/zqmoduleanimations';
import { Router } from 'zqs/zqrouter';
import { isAgreementAccepted } from './agreement';
import type { Launcher } from './launcher';
import { appPage } from './reloadPage';
import { ScreenRegion } from './screenRegion';

const SESSION_ENDED = 'QV_SESSION_ENDED';

/** What the region of the menu shows. */
export const menuConfig = ko.observable<ModuleConfig>({ name: 'navigation/navigation' });

/** What the page region shows before the router's screens: the sign-in, then perhaps the licence agreement. */
const beforeScreens = ko.observable<ModuleConfig | undefined>({ name: 'login/login' });

/** True once the screens are shown. */
export const loggedIn = ko.pureComputed(() => beforeScreens() === undefined);

const pageRegion = new ScreenRegion(
  () => beforeScreens() ?? getScreenConfig(),
  () => (loggedIn.peek() ? 'screen' : 'sign-in'),
);

/** What the page region shows. */
export const moduleConfig = pageRegion.config;

/** Tries once more to load a screen that is wanted and could not be loaded. */
export const showLostScreenAgain = pageRegion.showAgain;

/** Screens come and go the way the user moves through them. */
function getScreenConfig(): ModuleConfig {
  const { name, params, lifecycleListener } = Router.rootInstance.moduleConfig;
  const { direction, parameters } = params.zqRouter;
  const animation = ModuleAnimations.getNavigateAnimation(direction ?? '');
  // A list waits for whoever comes back to it.
  const cacheKey = parameters.isKept?.() ? name : undefined;
  return { name, params, lifecycleListener, animation, cacheKey };
}

/** Prepares the page for the user who has just signed in, and shows what comes first. */
export async function startSession(launcher: Launcher): Promise<void> {
  await launcher.waitDevice();
  await launcher.setLocale();
  await loadLostMenu();
  const application = await launcher.createWebApplication();
  if (isAgreementAccepted(application.iotUser.userName)) await showScreens();
  else beforeScreens({ name: 'eula/eula', animation: ModuleAnimations.moveForward });
}

/** The menu is loaded with the page. Where that failed, each sign-in tries again. */
async function loadLostMenu(): Promise<void> {
  if (document.getElementById('navigation-menu')) return;
  menuConfig.valueHasMutated();
  await Context.getPageContext().getBusyContext().whenReady();
}

/** Hands the page region to the router, with the screen that the address names, or the first. */
export async function showScreens(): Promise<void> {
  const { default: appRouter } = await import('./router');
  appRouter.restoreWay();
  await Router.sync();
  beforeScreens(undefined);
}

export function signOut(): void {
  appPage.reload();
}

/** The server may end a session by itself. Whoever is signed in then has to do it again, and is told why. */
$(document).on('ajaxError', (_event, { status }: JQuery.jqXHR) => {
  if (status !== 401 || !loggedIn.peek()) return;
  sessionStorage.setItem(SESSION_ENDED, 'true');
  appPage.reload();
});

/** Whether the page was loaded anew because the server had ended the session. Says so once. */
export function takeSessionEnd(): boolean {
  const hasEnded = sessionStorage.getItem(SESSION_ENDED) !== null;
  sessionStorage.removeItem(SESSION_ENDED);
  return hasEnded;
}
