/** Reads the list of all people beside the page, which 70 MB of it would hold up for seconds. */
import { answerWith } from '../../../platform/fileWorker';
import { parsePeople } from './parsePeople';

const PART = 2000;

answerWith(async (bytes, tell) => {
  const people = parsePeople(new TextDecoder().decode(bytes));
  for (let start = 0; start < people.length; start += PART) await tell(people.slice(start, start + PART));
});
