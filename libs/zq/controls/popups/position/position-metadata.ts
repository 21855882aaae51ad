/*
 * Tells the component framework, as data, which values the `position` option takes. Its type ties
 * it to `PopupPosition`, and `my` and `at` share one record of allowed alignments, so a value
 * added there counts for both points.
 */
import type { MetadataOf } from 'zqs/zqcomponentcore';
import type { Alignment, PopupPosition } from './position';

const ALIGNMENT: MetadataOf<{ point?: Alignment }>['properties']['point'] = {
  type: 'object',
  properties: {
    horizontal: { type: 'string', enumValues: ['start', 'end', 'left', 'center', 'right'] },
    vertical: { type: 'string', enumValues: ['top', 'center', 'bottom'] },
  },
};

/** The property `position` of elements that float. */
export const POSITION_METADATA: MetadataOf<{ position?: PopupPosition }>['properties']['position'] = {
  type: 'object',
  properties: {
    my: ALIGNMENT,
    at: ALIGNMENT,
    offset: { type: 'object', properties: { x: { type: 'number' }, y: { type: 'number' } } },
    of: { type: 'string|object' },
    collision: { type: 'string', enumValues: ['none', 'flip', 'fit', 'flipfit', 'flipcenter'] },
    using: { type: 'function' },
  },
};
