/** Brings drag and drop, cut and paste to the lists of a page that loads it. */
import 'zqdnd';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { ListViewDndContext } from './dnd/list-dnd-context';

registerLegacyNamespaceProp('ListViewDndContext', ListViewDndContext);

export { ListViewDndContext };
