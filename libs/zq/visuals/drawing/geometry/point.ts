/** A place, an offset or a pair of scale factors. */
export class Point {
  constructor(
    public x = 0,
    public y = 0,
  ) {}
}
