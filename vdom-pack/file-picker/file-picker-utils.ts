export { type PickOptions, pickFiles } from 'zqs/zqfilechoice';
