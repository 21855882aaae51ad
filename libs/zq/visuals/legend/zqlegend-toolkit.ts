/** The legend: a component of its own, and a part of others. */
export { Legend } from './legend';
export { LumoLegendAutomation } from './legend-automation';
export type * from './legend-options';
export { LumoLegendObjPeer } from './legend-peer';
export { getSectionIcons, LumoLegendUtils } from './legend-state';
