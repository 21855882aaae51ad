import type { LumoCustomTooltipManager } from '../tooltips/action-popup-manager';
import type { LumoContext } from './rendering-context';

/** What a context makes, although it is drawn with the scene itself. Entered by the file that offers it. */
interface SceneServices {
  /** @param id the id of the popup's element */
  createCustomTooltipManager(context: LumoContext, id: string): LumoCustomTooltipManager;
}

export const sceneServices = {} as SceneServices;
