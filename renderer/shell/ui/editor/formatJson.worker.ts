/*
 * Formats the JSON text it is sent and posts back either `fullValue` or `error`.
 */
import { prettyJson } from './formatJson';

self.onmessage = ({ data: { data } }: MessageEvent<{ data: string }>) => {
  try {
    self.postMessage({ fullValue: prettyJson(data, 2) });
  } catch (error) {
    self.postMessage({ error: error instanceof Error ? error.message : String(error) });
  }
};
