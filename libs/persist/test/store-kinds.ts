import { DocumentDbPersistenceStoreFactory } from '../stores/document-store';
import { FileSystemPersistenceStoreFactory } from '../stores/file-store';
import { LocalPersistenceStoreFactory } from '../stores/local-store';
import { ArrayPersistenceStoreFactory } from '../stores/memory-store';

declare global {
  interface Window {
    webkitRequestFileSystem?: Window['requestFileSystem'];
  }
}

// The browser's own API has the shape of the phone's file plugin.
window.requestFileSystem = window.webkitRequestFileSystem;

/** Every kind of store, by its name. */
export const STORE_KINDS = {
  memory: ArrayPersistenceStoreFactory,
  'local storage': LocalPersistenceStoreFactory,
  'device files': FileSystemPersistenceStoreFactory,
  'document database': DocumentDbPersistenceStoreFactory,
};

/** What has been stored outlives the page, so each test takes names that nobody had. */
export const makeName = (start = 'store') => `${start}-${crypto.randomUUID()}`;
