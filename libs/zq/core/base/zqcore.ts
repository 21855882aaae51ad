import zq from './zqcore-base';
import './zqlogger';
import '../page/zqcontext';
import '../page/zqconfig';
import '../page/zqresponsiveutils';
import '../page/zqthemeutils';
import './zqtimerutils';
import '../page/zqtranslation';

export default zq;
