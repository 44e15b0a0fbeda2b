import type { CleanHtml } from '../../../kernel/html/markup';

interface Job {
  code: string;
  language?: string;
  done(markup: CleanHtml): void;
}

/** The first is under way. */
const jobs = new Set<Job>();
let worker: Worker | undefined;

/** Highlights beside the page, one code after the other. The function that it returns calls it off. */
export function highlightLater(job: Job): () => void {
  jobs.add(job);
  if (jobs.size === 1) next();
  return () => {
    const [current] = jobs;
    jobs.delete(job);
    if (job !== current) return;
    end(); // it may take for ever
    next();
  };
}

function end(): void {
  worker?.terminate();
  worker = undefined;
}

function next(): void {
  const [job] = jobs;
  if (!job) {
    end();
    return;
  }
  const { code, language, done } = job;
  worker ??= new Worker(new URL('./highlight.worker.ts', import.meta.url), { type: 'module' });
  worker.onmessage = ({ data }: MessageEvent<CleanHtml>) => {
    jobs.delete(job);
    done(data);
    next();
  };
  worker.onerror = () => {
    jobs.delete(job);
    end();
    next();
  };
  worker.postMessage({ code, language });
}
