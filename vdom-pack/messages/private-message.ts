/** The parts of which the pack's messages are made. */
export * from './message-parts';
export { MessagesManager } from './messages-manager';
export { getRenderer, getRendererWithoutIndex } from './renderers';
export { playSound } from './sound';
export { isValidValueForProp, severities, variants } from './vocabulary';
