import type { FloorLocation, FloorPlan } from '../../services/records';

/**
 * Where the image of a floor plan lies on the flat map, whose x grows to the right and y downwards. The ends belong to
 * what follows.
 */
export interface PlacedPlan {
  name: string;
  x1: number;
  x2: number;
  y1: number;
  y2: number;
  /** The image's top left corner. */
  imageX: number;
  imageY: number;
  row: number;
  col: number;
}

/** Between two floor plans, in units of their images. */
const GAP = 80;

/** Lays floor plans out in their rows and columns, each of which has room for the largest. */
export function placeFloorPlans(plans: FloorPlan[]): PlacedPlan[] {
  const cellWidth = Math.max(...plans.map(({ width }) => width)) + GAP;
  const cellHeight = Math.max(...plans.map(({ height }) => height)) + GAP;
  return plans.map(({ name, row, col, width, height }) => {
    const [imageX, imageY] = [col * cellWidth, row * cellHeight];
    return {
      name,
      row,
      col,
      imageX,
      imageY,
      x1: imageX,
      x2: imageX + width,
      y1: imageY,
      y2: imageY + height,
    };
  });
}

/** Tells which floor plan a point of the map lies on, and where on its image. */
export function findPlace(plans: PlacedPlan[], y: number, x: number): FloorLocation | null {
  const plan = plans.find(({ x1, x2, y1, y2 }) => x1 <= x && x < x2 && y1 <= y && y < y2);
  if (!plan) return null;
  const { name, imageX, imageY, row, col } = plan;
  return { name, lat: y - imageY, lng: x - imageX, row, col };
}
