export * from './circle';
export * from './thresholds';
