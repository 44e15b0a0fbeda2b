/** Writes large values out as compact JSON. */
self.onmessage = ({ data: { value } }: MessageEvent<{ value: unknown }>) => {
  try {
    self.postMessage({ result: JSON.stringify(value) });
  } catch {
    self.postMessage({ error: '数据序列化失败' });
  }
};
