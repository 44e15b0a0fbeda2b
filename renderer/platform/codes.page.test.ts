/*
 * Lets the browser decode the pictures of created codes and measures their proportions.
 */
import { expect, test } from 'vitest';
import { createCode } from './codes';

/**
 * Width by height. decode() rejects for a picture that the browser can't read, which fails the
 * test.
 */
const shapeOf = async (svg: string) => {
  const image = new Image();
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
  await image.decode();
  return image.naturalWidth / image.naturalHeight;
};

test('codes are pictures that a page can show, and a text that is none of their kind is refused', async () => {
  expect(await shapeOf(await createCode('qrcode', '订单 2026-001'))).toBe(1);
  expect(await shapeOf(await createCode('code128', 'A-2026-001', { color: '#112233' }))).toBeGreaterThan(2);
  await expect(createCode('ean13', 'no digits')).rejects.toThrow();
});
