import { type PathCommands, type PathStep, readSteps, writeStep } from './path-reader';

interface Mapping {
  dx: number;
  dy: number;
  scaleX: number;
  scaleY: number;
}

/** The numbers of an arc after scaling, which may turn its ellipse and the way round it. */
function scaleArc([rx, ry, rotation, large, sweep]: number[], { scaleX, scaleY }: Mapping): number[] {
  const newSweep = scaleX * scaleY < 0 ? 1 - sweep : sweep;
  if (rotation === 0) return [rx * Math.abs(scaleX), ry * Math.abs(scaleY), 0, large, newSweep];

  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // The axes of the scaled ellipse are those of the matrix that makes it of a circle, times its own transpose.
  const xx = scaleX ** 2 * ((rx * cos) ** 2 + (ry * sin) ** 2);
  const yy = scaleY ** 2 * ((rx * sin) ** 2 + (ry * cos) ** 2);
  const xy = scaleX * scaleY * sin * cos * (rx ** 2 - ry ** 2);
  const mean = (xx + yy) / 2;
  const spread = Math.hypot((xx - yy) / 2, xy);
  const newRotation = (Math.atan2(2 * xy, xx - yy) * 90) / Math.PI;
  return [Math.sqrt(mean + spread), Math.sqrt(Math.max(mean - spread, 0)), newRotation, large, newSweep];
}

function transformStep({ letter, numbers }: PathStep, isFirst: boolean, mapping: Mapping): PathStep {
  const { scaleX, scaleY } = mapping;
  // Relative steps only grow. The first one starts from the origin, which moves too.
  const isAbsolute = isFirst || letter === letter.toUpperCase();
  const [dx, dy] = isAbsolute ? [mapping.dx, mapping.dy] : [0, 0];
  const mapX = (x: number) => x * scaleX + dx;
  const mapY = (y: number) => y * scaleY + dy;
  switch (letter.toUpperCase()) {
    case 'H':
      return { letter, numbers: numbers.map(mapX) };
    case 'V':
      return { letter, numbers: numbers.map(mapY) };
    case 'A':
      return { letter, numbers: [...scaleArc(numbers, mapping), mapX(numbers[5]), mapY(numbers[6])] };
    default:
      return { letter, numbers: numbers.map((number, i) => (i % 2 === 0 ? mapX(number) : mapY(number))) };
  }
}

/** The path data after scaling by the origin and then moving by (dx, dy). */
export function transformPath(
  commands: PathCommands,
  dx: number,
  dy: number,
  scaleX: number,
  scaleY: number,
): string {
  let path = '';
  for (const step of readSteps(commands)) {
    path += writeStep(transformStep(step, path === '', { dx, dy, scaleX, scaleY }));
  }
  return path;
}
