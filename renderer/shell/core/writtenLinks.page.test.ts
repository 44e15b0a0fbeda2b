/*
 * Checks when following a link asks the reader first, and with which words. The helper questionOf
 * stands in for both window.open and the confirm dialog, follows the link, agrees to a question if
 * there is one, and returns its title. Undefined thus means that the address opened at once.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { connectFeedback, type Feedback } from './feedback';
import { i18n, translationsReady } from './translations';
import { openFromAnswer, openFromPage } from './writtenLinks';

afterEach(() => {
  connectFeedback(undefined);
  vi.restoreAllMocks();
});

/** What the reader is asked before the address opens; he agrees. */
async function questionOf(follow: () => void): Promise<string | undefined> {
  await translationsReady;
  await i18n.changeLanguage('zh');
  // The second test comes here twice without a restore in between, so calls counted earlier are
  // cleared.
  const open = vi.spyOn(window, 'open').mockReturnValue(null).mockClear();
  const confirm = vi.fn<Feedback['modal']['confirm']>();
  connectFeedback({ message: {}, modal: { confirm } } as unknown as Feedback);
  follow();
  const [question] = confirm.mock.calls[0] ?? [];
  // A question must hold the address back; without one it has to be open already.
  expect(open).toHaveBeenCalledTimes(question ? 0 : 1);
  question?.onOk?.();
  expect(open).toHaveBeenCalledTimes(1);
  // The reader must have been shown the very address that opens.
  if (question) expect(question.content).toBe(open.mock.calls[0]![0]);
  return question?.title as string | undefined;
}

const CARRIES = '要打开这个地址吗？它可能带有这里的内容。';
const MISLEADS = '链接的文字写的是别的网站。要打开这个地址吗？';

// The repeated part has 50 characters; with "a.example/" before it that makes 60, above the 50
// that doubtOf lets through.
test.each([
  ['文档', 'https://docs.example/zh/guide.html#start', undefined],
  ['www.a.example', 'https://a.example/', undefined],
  ['见 https://a.example/b.cd.', 'https://docs.a.example/', undefined],
  ['Node.js', 'https://a.example/', undefined],
  ['报表', '/report-preview?id=9001&filter=a-long-condition-of-the-reader-himself', undefined],
  ['文档', 'https://a.example/?total=1399', CARRIES],
  ['文档', `https://a.example/${'1399-'.repeat(10)}`, CARRIES],
  ['文档', `https://a.example/#${'1399-'.repeat(10)}`, CARRIES],
  ['文档', `https://${'1399-'.repeat(10)}0.a.example/`, CARRIES],
  ['文档', 'https://1399@a.example/', CARRIES],
  ['bank.example', 'https://a.example/bank.example', MISLEADS],
  ['https://bank.example@a.example', 'https://a.example/', MISLEADS],
  ['登录ba\u200bnk．example', 'https://c.example/', MISLEADS],
  ['https://银行.example', 'https://d.example/', MISLEADS],
])('the link "%s" of an answer, to %s, asks: %s', async (text, address, question) => {
  expect(await questionOf(() => openFromAnswer(address, text))).toBe(question);
});

test('a live page asks for every other site', async () => {
  expect(await questionOf(() => openFromPage('https://b.example/'))).toBe(CARRIES);
  expect(await questionOf(() => openFromPage('/report-preview?id=9002'))).toBeUndefined();
});
