/** Reads the list of all people beside the page, which 70 MB of it would hold up for seconds. */
import { answerWith } from '../../../platform/fileWorker';
import { parsePeople } from './parsePeople';

answerWith((bytes) => parsePeople(new TextDecoder().decode(bytes)));
