/** @typedef {{ open: number, sent: string[], drawn(): string[][] }} Watched */

/** Runs first in each page: notes what it asks the server to do, and the texts that stand on its canvases. */
export function watch() {
  /** @type {WeakMap<HTMLCanvasElement | OffscreenCanvas, Set<string>>} */
  const texts = new WeakMap();
  const watched = {
    open: 0,
    sent: /** @type {string[]} */ ([]),
    drawn: () => Array.from(document.querySelectorAll('canvas'), (canvas) => [...(texts.get(canvas) ?? [])].sort()),
  };
  const ask = window.fetch;
  window.fetch = async (...given) => {
    const request = new Request(...given);
    watched.open++;
    try {
      const body = request.method === 'GET' ? '' : await request.clone().text();
      if (body) watched.sent.push(`${request.method} ${new URL(request.url).pathname} ${body}`);
      return await ask(request);
    } finally {
      watched.open--;
    }
  };
  const pen = CanvasRenderingContext2D.prototype;
  const { fillText } = pen;
  pen.fillText = function (text, ...place) {
    texts.set(this.canvas, (texts.get(this.canvas) ?? new Set()).add(text));
    fillText.call(this, text, ...place);
  };
  for (const name of /** @type {const} */ (['clearRect', 'fillRect'])) {
    const own = pen[name];
    pen[name] = function (x, y, width, height) {
      if (width >= this.canvas.width && height >= this.canvas.height) texts.delete(this.canvas);
      own.call(this, x, y, width, height);
    };
  }
  Object.assign(window, { watched });
}
