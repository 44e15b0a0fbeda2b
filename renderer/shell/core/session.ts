/**
 * What has to happen at login, at logout and at a switch of organisation. Each area registers its own steps, in a small
 * module that its `routes.tsx` imports:
 *
 *   onLogout(clearAIAgentCache);
 *
 * Every step runs, also when one before it fails: the next user must never see what the last one left.
 */
type Moment = 'login' | 'expiry' | 'logout' | 'organisation';
type Step = () => unknown;

const steps: Record<Moment, Set<Step>> = {
  login: new Set(),
  expiry: new Set(),
  logout: new Set(),
  organisation: new Set(),
};

/** Each returns the function that takes the step back. */
export const onLogin = (step: Step) => register('login', step);
/** The login has ended by itself, perhaps in the midst of work. The steps of a logout follow. */
export const onExpiry = (step: Step) => register('expiry', step);
export const onLogout = (step: Step) => register('logout', step);
export const onOrganisationSwitch = (step: Step) => register('organisation', step);

function register(moment: Moment, step: Step): () => void {
  steps[moment].add(step);
  return () => steps[moment].delete(step);
}

export function runSessionSteps(moment: Moment): Promise<void> {
  return run(moment, `[session] a step at "${moment}" failed:`);
}

/** Runs at logout and when a login has expired; it never fails. */
export function clearAIAgentSession(): Promise<void> {
  return run('logout', 'clearAIAgentSession: 清理 AI Lumo缓存失败');
}

async function run(moment: Moment, failed: string): Promise<void> {
  for (const step of [...steps[moment]]) {
    try {
      await step();
    } catch (error) {
      console.error(failed, error);
    }
  }
}
