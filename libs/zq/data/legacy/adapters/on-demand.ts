import { registerModules } from 'zqs/zqloader';
// Components that get an older table source look for its adapter on the namespace.
import './zqdataprovideradapter';

registerModules({ 'zqs/zqtreedataprovideradapter': () => import('./zqtreedataprovideradapter') });
