self.onmessage = ({ data: { pattern, text } }: MessageEvent<{ pattern: RegExp; text: string }>) => {
  self.postMessage('begins'); // the time that it takes to start doesn't count
  self.postMessage(pattern.test(text));
};
