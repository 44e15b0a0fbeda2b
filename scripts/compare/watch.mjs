/** @typedef {{ open: number, sent: string[], drawn(): string[][] }} Watched */

/** Runs first in each page of the client: notes what it asks the server to do, and the texts that it draws. */
export function watch() {
  /** @type {WeakMap<HTMLCanvasElement | OffscreenCanvas, Set<string>>} */
  const texts = new WeakMap();
  const watched = {
    open: 0,
    sent: /** @type {string[]} */ ([]),
    drawn: () => Array.from(document.querySelectorAll('canvas'), (canvas) => [...(texts.get(canvas) ?? [])].sort()),
  };
  Object.assign(window, { watched });
  const ask = window.fetch;
  window.fetch = async (...given) => {
    const request = new Request(...given);
    watched.open++;
    try {
      if (request.method !== 'GET')
        watched.sent.push(`${request.method} ${new URL(request.url).pathname} ${await request.clone().text()}`);
      return await ask(request);
    } finally {
      watched.open--;
    }
  };
  const { fillText, clearRect } = CanvasRenderingContext2D.prototype;
  CanvasRenderingContext2D.prototype.fillText = function (text, ...place) {
    texts.set(this.canvas, (texts.get(this.canvas) ?? new Set()).add(text));
    fillText.call(this, text, ...place);
  };
  CanvasRenderingContext2D.prototype.clearRect = function (...place) {
    if (place[2] >= this.canvas.width / 2) texts.delete(this.canvas);
    clearRect.call(this, ...place);
  };
}
