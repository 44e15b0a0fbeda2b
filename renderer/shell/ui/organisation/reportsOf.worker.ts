/** Reads what one person may see out of the long list of all; his id stands in the first line. */
import { answerWith } from '../../../platform/fileWorker';
import { parseReportsOf } from './parsePeople';

answerWith((bytes) => {
  const [id, list] = [bytes.subarray(0, bytes.indexOf(10)), bytes.subarray(bytes.indexOf(10) + 1)];
  return parseReportsOf(new TextDecoder().decode(id), new TextDecoder().decode(list));
});
