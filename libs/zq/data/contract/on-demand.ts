import { registerModules } from 'zqs/zqloader';

// Virtual-DOM templates that loop over a data provider load this when they need it.
registerModules({ 'zqs/zqdataproviderhandler': () => import('../collections/zqdataproviderhandler') });
