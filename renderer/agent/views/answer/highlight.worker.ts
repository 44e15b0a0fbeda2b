/*
 * Highlights the code of each message and posts the markup back as one reply.
 */
import { highlight } from './highlight';

self.onmessage = ({ data }: MessageEvent<{ code: string; language?: string }>) => {
  self.postMessage(highlight(data.code, data.language));
};
