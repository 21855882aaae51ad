import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqinputtext';
import template from './comments.html?raw';

// The details of a record are its data.
ko.components.register('record-comments', { template, synchronous: true });
