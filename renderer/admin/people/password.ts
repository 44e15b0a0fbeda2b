const DIGITS = '0123456789';
const LETTERS = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ';
const SPECIALS = '!@#$%^&*_-+=';

const NUMBERS = 2 ** 32;

/** A number from 0 up to `limit`, each as likely as the next: draws beyond the last whole range are made again. */
function draw(limit: number): number {
  const [number = 0] = crypto.getRandomValues(new Uint32Array(1));
  return number < NUMBERS - (NUMBERS % limit) ? number % limit : draw(limit);
}

/** Eight characters: four digits, two letters and two special ones, in any order. */
export function generatePassword(): string {
  const pick = (from: string, count: number) => Array.from({ length: count }, () => from.charAt(draw(from.length)));
  const characters = [...pick(DIGITS, 4), ...pick(LETTERS, 2), ...pick(SPECIALS, 2)];
  for (let last = characters.length - 1; last > 0; last--) {
    const place = draw(last + 1);
    [characters[last], characters[place]] = [characters[place]!, characters[last]!];
  }
  return characters.join('');
}
