/*
 * Runs the picture controls in a real browser: what an upload does to the value and which message
 * follows, what happens when the author types during an upload, and which built-in pictures a
 * setting offers. The control under test is kept in `control`, so that afterEach can destroy it
 * along with the messages on show; the tests count messages and would otherwise see those of the
 * test before.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { staticPath } from '../../../../e2e/kit/staticFiles';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { setLang } from '../toolkit';
import { builtInUploadPictures, uploadPictures } from './uploadPictures';

setLang('zh');

let control: uploadPictures | undefined;
afterEach(() => {
  control?.destroy();
  LmMessage.destroy();
});

/**
 * Starts from old.png, so that an upload that must change nothing can be told from one that
 * empties the field.
 */
function build(uploadImage: (file: File) => Promise<string>) {
  const changed = vi.fn();
  control = new uploadPictures({ key: 'src', default: 'old.png' }, { uploadImage });
  control.on('config_update', ({ value }) => changed(value));
  document.body.append(control.el);
  return changed;
}

const choose = () =>
  userEvent.upload(control!.el.querySelector('input[type="file"]')!, new File(['x'], 'a.png', { type: 'image/png' }));

// The columns are the case, the server's answer, the address expected afterwards and the message,
// which reads as success or failure. A rejection and an empty answer must end alike.
test.each<[string, () => Promise<string>, string, string]>([
  ['a stored picture', () => Promise.resolve('new.png'), 'new.png', '上传成功'],
  ['a refused one', () => Promise.reject(new Error('413')), 'old.png', '上传失败'],
  ['an answer without an address', () => Promise.resolve(''), 'old.png', '上传失败'],
])('%s', async (_, upload, address, message) => {
  const sent = vi.fn(upload);
  build(sent);
  // Choosing the same file twice shows that it is sent again, which needs the file input to be
  // emptied after each choice. Waiting for the first and then the second notice keeps the rounds
  // apart.
  for (const times of [1, 2]) {
    await choose();
    await vi.waitFor(() => expect(document.querySelectorAll('.lm-message-notice')).toHaveLength(times));
    expect(document.body.textContent).toContain(message);
  }
  expect(control!.getValue()).toBe(address);
  expect(sent).toHaveBeenCalledTimes(2);
});

test('what the author has typed meanwhile stays when an upload ends', async () => {
  // A placeholder until the promise below is made; its executor runs at once, so `answer` is the
  // real resolver before anything calls it.
  let answer = (_address: string) => {};
  const stored = new Promise<string>((resolve) => {
    answer = resolve;
  });
  const changed = build(() => stored);
  await choose();
  await userEvent.fill(control!.el.querySelector('.lm-input-input')!, 'typed.png');
  // Typing alone reports nothing, yet it already makes the running upload outdated; Enter then
  // reports the address.
  expect(changed).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  answer('late.png');
  // The end of the loading state shows that the late answer has been handled, so the checks below
  // do not pass merely by coming too early.
  await vi.waitFor(() => expect(control!.el.querySelector('.lm-btn-loading')).toBeNull());
  expect(changed.mock.calls).toEqual([['typed.png']]);
  expect(control!.getValue()).toBe('typed.png');
});

// One place for each branch of folderFor, with the first picture of the folder it leads to.
test.each([
  [{ key: 'backgroundImage', pkey: 'style' }, '/static/chartBackImgs/corners.svg'],
  [{ key: 'imageUpload', pkey: 'imageStyle' }, '/static/navigationBackImgs/home.svg'],
  [{ key: 'backgroundImage', pkey: 'titleStyle' }, '/static/backImgs/dots.svg'],
])('%o offers its own pictures', async (place, address) => {
  control = new builtInUploadPictures({ ...place, default: '' }, {});
  document.body.append(control.el);
  const changed = vi.fn();
  control.on('config_update', changed);
  // The first button is the one that opens the pictures, as it is put in front of the field.
  await userEvent.click(control.el.querySelector('button')!);
  await userEvent.click(document.querySelector('.lmchart-backImg')!);
  expect(changed).toHaveBeenCalledExactlyOnceWith({ key: place.key, value: address });
  const picture = new Image();
  picture.src = address.replace('/static', staticPath);
  // Decoding rejects when the file is missing or is no picture, so this proves that the offered
  // address has a real file behind it.
  await picture.decode();
});
