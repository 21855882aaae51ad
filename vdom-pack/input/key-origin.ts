export { isPressedInside } from 'zqs/zqpressedkey';
