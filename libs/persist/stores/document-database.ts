import Database from 'pouchdb-browser';
import { logger } from '../logger';

/** Where the database tries, while it opens, whether the browser keeps binaries. Otherwise it makes texts of them. */
const TRIAL = 'detect-blob-support';

const { put } = IDBObjectStore.prototype;

// Private windows of Safari refuse binaries, and then never answer what else was asked in the same transaction. So the
// trial gets one of its own.
IDBObjectStore.prototype.put = function (...entry) {
  if (this.name !== TRIAL) return put.apply(this, entry);
  const { db } = this.transaction;
  const request = put.apply(db.transaction(TRIAL, 'readwrite').objectStore(TRIAL), entry);
  request.addEventListener('error', () => {
    logger.warn('This seems to be a private window: what the offline layer keeps may go with it.');
  });
  return request;
};

export default Database;
