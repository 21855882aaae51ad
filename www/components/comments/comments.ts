import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqinputtext';
import template from './comments.html?raw';

// Its parameters would end with it, so the details of the record, which go on, are a member of theirs.
ko.components.register('record-comments', { template, synchronous: true });
