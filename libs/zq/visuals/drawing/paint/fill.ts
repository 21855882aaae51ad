/** What fills a shape. One object may fill any number of them. */
export abstract class Fill {
  /** The colour that stands for the whole fill. */
  abstract getColor(): string;

  abstract equals(other?: Fill | null): boolean;
}

/** A fill that shapes refer to by an id, since it takes an element of its own. */
export abstract class DefinedFill extends Fill {
  abstract createElem(): SVGElement;
}
