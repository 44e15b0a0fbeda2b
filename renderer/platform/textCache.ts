import LRU from 'zrender/lib/core/LRU.js';

/*
 * The drawing library keeps the widths of texts in plain records. A text like "__proto__" finds the root of all objects
 * there and gets links written into it, after which no drawing of the page works any more. Such texts are measured anew.
 */
const { get, put } = LRU.prototype;

LRU.prototype.get = function (key) {
  return key in Object.prototype ? undefined : get.call(this, key);
};

LRU.prototype.put = function (key, value) {
  return key in Object.prototype ? null : put.call(this, key, value);
};
