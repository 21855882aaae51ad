/*
 * Loads the core modules for their side effects and passes on the base namespace.
 */
import zq from './zqcore-base';
import './zqlogger';
import './zqcontext';
import './zqconfig';
import './zqresponsiveutils';
import './zqthemeutils';
import './zqtimerutils';
import './zqtranslation';

export default zq;
