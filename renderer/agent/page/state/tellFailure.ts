import { failureText } from '../../../shell/core/failures';
import { feedback } from '../../../shell/core/feedback';

/** For what the user has asked for himself: the server's words, else that it didn't work. */
export async function tellFailure(failure: unknown): Promise<void> {
  feedback?.message.error(await failureText(failure));
}
