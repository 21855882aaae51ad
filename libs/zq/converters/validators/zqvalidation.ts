/** Brings in all converters, validators and their factories. */
import './zqvalidation-datetime';
import './zqvalidation-number';
