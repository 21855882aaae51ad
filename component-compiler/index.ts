export { type BuildOptions, compile } from './compile';
