/** @typedef {{ open: number, sent: string[], drawn(): string[][] }} Watched */
/** @typedef {{ x: number, y: number, text: string }} Drawn */

/** Runs first in each page: notes what it asks the server to do, and the texts that stand on its canvases. */
export function watch() {
  /** @type {WeakMap<HTMLCanvasElement | OffscreenCanvas, Drawn[]>} */
  const texts = new WeakMap();
  const watched = {
    open: 0,
    sent: /** @type {string[]} */ ([]),
    // Once each: what moves is drawn many times, and not always wiped away.
    drawn: () =>
      Array.from(document.querySelectorAll('canvas'), (canvas) =>
        [...new Set(texts.get(canvas)?.map(({ text }) => text))].sort(),
      ),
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
  pen.fillText = function (text, x, y, width) {
    const { x: left, y: top } = this.getTransform().transformPoint({ x, y });
    texts.set(this.canvas, [...(texts.get(this.canvas) ?? []), { text, x: Math.round(left), y: Math.round(top) }]);
    fillText.call(this, text, x, y, width);
  };
  for (const name of /** @type {const} */ (['clearRect', 'fillRect'])) {
    const own = pen[name];
    pen[name] = function (x, y, width, height) {
      const change = this.getTransform();
      const [from, to] = [change.transformPoint({ x, y }), change.transformPoint({ x: x + width, y: y + height })];
      const isOver = (/** @type {Drawn} */ at) => at.x >= from.x && at.x <= to.x && at.y >= from.y && at.y <= to.y;
      texts.set(
        this.canvas,
        (texts.get(this.canvas) ?? []).filter((at) => !isOver(at)),
      );
      own.call(this, x, y, width, height);
    };
  }
  Object.assign(window, { watched });
}
