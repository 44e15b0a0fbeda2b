/*
 * Checks the helpers behind the composer: templates with open slots, the queue of attachments, the
 * device name sent with uploads, and the end of a voice recording. The tests call the functions
 * directly, with fakes in place of the upload request, the object URL and the host. Voice frames
 * get their time as an argument, so no test has to wait for a clock.
 */
import { afterEach, expect, test, vi } from 'vitest';
import '../../shell/core/testPage';
import { fakeHost } from '../../shell/core/testPage';
import { Attachments } from './attachments';
import { editorText, parseTemplateToEditorValue, previewTemplate } from './templates';
import { getDesktopUploadOptions, uploadEntry } from './uploads';
import { hearFrame, startVoice } from './voiceMeter';

afterEach(() => vi.restoreAllMocks());

test('the slots of a template become tokens, and one left open is sent as such', () => {
  const template = '分析{{ 大区 }}最近{{【几个月】}}\n的销售额';
  const value = parseTemplateToEditorValue(template);
  expect(value).toEqual([
    {
      type: 'paragraph',
      children: [
        { text: '分析' },
        { type: 'token', value: '大区', children: [{ text: '' }] },
        { text: '最近' },
        { type: 'token', value: '几个月', children: [{ text: '' }] },
        { text: '\n的销售额' },
      ],
    },
  ]);
  expect(editorText(value)).toBe('分析[大区]最近[几个月]\n的销售额');
  expect(parseTemplateToEditorValue('没有空位')).toEqual([{ type: 'paragraph', children: [{ text: '没有空位' }] }]);
  // Each slot is shown as ___ whatever its name. The 120 characters added make the text long
  // enough to be cut, as the next line shows with 80 becoming 60 and an ellipsis.
  expect(previewTemplate(`${template}${'很长'.repeat(60)}`)).toMatch(/^分析___最近___\n.{40,}$/);
  expect(previewTemplate('长'.repeat(80))).toBe(`${'长'.repeat(60)}…`);
});

test('each file joins the conversation that the first one began; one that fails keeps back none of the others', async () => {
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:1');
  const seen: (string | null)[] = [];
  // Read when an upload starts and set by `onConversation`. The files must therefore go up one
  // after another, also across two calls of `add`, or more than one would start with null.
  let conversationId: string | null = null;
  const attachments = new Attachments();
  const add = (...names: string[]) =>
    attachments.add(
      names.map((name) => new File(['x'], name)),
      (file) =>
        uploadEntry(file, {
          conversationId,
          async upload({ name }, conversation) {
            seen.push(conversation);
            if (name.endsWith('.exe')) throw new Error('refused');
            return { id: seen.length, name: `f-${name}`, original_name: name, conversation_id: 'c-7' };
          },
          onConversation: (id) => {
            conversationId = id;
          },
        }),
    );
  const [failed] = await Promise.all([add('图.PNG', '工具.exe', '说明'), add('图.PNG')]);
  expect(failed).toMatchObject([{ name: '工具.exe' }]);
  expect(seen).toEqual([null, 'c-7', 'c-7', 'c-7']);
  // The refused file used up number 2, so the ids are 1, 3 and 4. A name without a dot serves as
  // its own extension.
  expect(attachments.getSnapshot()).toEqual({
    isUploading: false,
    files: [
      { id: 1, name: '图.PNG', ext: 'png', thumbUrl: 'blob:1' },
      { id: 3, name: '说明', ext: '说明', thumbUrl: undefined },
      { id: 4, name: '图.PNG', ext: 'png', thumbUrl: 'blob:1' },
    ],
  });
});

test.each([
  [() => 'x'.repeat(300), 'x'.repeat(200)],
  [() => '', 'YQTClient'],
  [() => Promise.reject(new Error('no host')), 'YQTClient'],
])('an upload names its device', async (getDeviceName, clientName) => {
  fakeHost({ 'agent:getDeviceName': getDeviceName });
  expect(await getDesktopUploadOptions()).toEqual({ clientSource: 'client', clientName });
});

test('a recording ends after the speaker, or when nobody speaks', () => {
  const silence = new Uint8Array(64).fill(128);
  // Samples of 88 and 168 lie 40 from the middle: 40 / 128 is 0.3125, and 6 times that is 1.875,
  // which is capped at level 1.
  const speech = Uint8Array.from({ length: 64 }, (_, index) => (index % 2 ? 168 : 88));
  const waiting = hearFrame(startVoice(0), silence, 7999);
  expect(waiting).toMatchObject({ level: 0, isOver: false });
  expect(hearFrame(waiting, silence, 8001).isOver).toBe(true);

  // Speech is looked at before the 8000 ms of grace, so a first word at 8001 keeps the recording
  // going. `hearFrame` returns a new state, which lets `waiting` serve twice.
  const spoken = hearFrame(waiting, speech, 8001);
  expect(spoken).toMatchObject({ level: 1, hasSpeech: true, silenceMs: 0, isOver: false });
  // 10,001 - 8001 is exactly 2000 ms, which isn't over the limit yet; one millisecond later it is.
  // The level falls from 1 to 0.85 in this one frame.
  const pause = hearFrame(spoken, silence, 10_001);
  expect(pause).toMatchObject({ level: 0.85, silenceMs: 2000, isOver: false });
  expect(hearFrame(pause, silence, 10_002).isOver).toBe(true);
});
