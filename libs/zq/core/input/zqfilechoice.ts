/** Files that the user chooses or drops. */
export { type DropValidity, FileDrop, type FileDropOwner } from './file-drop';
export { _createFileList } from './file-list';
export {
  _acceptFile,
  _validateTypes,
  type FileLimits,
  type FileMessage,
  type FileTexts,
  findFaults,
} from './file-rules';
export { type PickOptions, pickFiles } from './pick-files';
