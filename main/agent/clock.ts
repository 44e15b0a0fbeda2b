/**
 * Times that hold whatever the machine does: its timers stand still while it sleeps, and its clock may be set forwards or
 * back.
 */

export interface Job {
  stop(): void;
}

/** How long a sleep or a new time of day may stay unnoticed. */
export const LOOK_AGAIN_MS = 30_000;

/** Calls back at the given time, never earlier, however far away it is; soon after waking when the machine slept then. */
export function runAt(time: number, callback: () => void): Job {
  let timer: NodeJS.Timeout;
  const wait = () => {
    timer = setTimeout(look, Math.min(Math.max(time - Date.now(), 0), LOOK_AGAIN_MS));
  };
  const look = () => (Date.now() < time ? wait() : callback());
  wait();
  return { stop: () => clearTimeout(timer) };
}

/** Tells how many milliseconds have passed since this call, those of a sleep included. */
export function startStopwatch(): () => number {
  const [time, ticks] = [Date.now(), performance.now()];
  return () => Math.max(Date.now() - time, performance.now() - ticks);
}
