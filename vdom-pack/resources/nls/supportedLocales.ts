/**
 * Exports a fixed list of locale tags as plain strings.
 */
export default ["ar-XB","en","en-XA","en-XC"];
