/** The former name of `zqs/zqprogress`. */
import './zqprogress';
