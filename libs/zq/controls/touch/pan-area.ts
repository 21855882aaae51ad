import { type Gesture, TouchGestures } from 'zqs/zqtouchgestures';

interface PanSteps {
  start(gesture: Gesture): void;
  move(gesture: Gesture): void;
  end(gesture: Gesture): void;
}

interface PanArea {
  gestures: TouchGestures;
  followers: Set<PanSteps>;
}

const areas = new WeakMap<HTMLElement, PanArea>();

/**
 * Follows fingers that pan sideways over an element. An element may have several followers, such as the drawers at its
 * two ends.
 * @returns stops following them
 */
export function followPans(element: HTMLElement, steps: PanSteps): () => void {
  const area = areas.get(element) ?? makeArea(element);
  area.followers.add(steps);
  return () => {
    area.followers.delete(steps);
    if (area.followers.size > 0) return;
    area.gestures.destroy();
    areas.delete(element);
  };
}

function makeArea(element: HTMLElement): PanArea {
  const followers = new Set<PanSteps>();
  const tell = (step: keyof PanSteps) => (gesture: Gesture) => {
    for (const follower of followers) follower[step](gesture);
  };
  const gestures = new TouchGestures(element, { pan: 'horizontal' })
    .on('panstart', tell('start'))
    .on(['panleft', 'panright'], tell('move'))
    .on(['panend', 'pancancel'], tell('end'));
  const area = { gestures, followers };
  areas.set(element, area);
  return area;
}
