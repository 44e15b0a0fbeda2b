import { afterEach, expect, test, vi } from 'vitest';
import '../../shell/core/testPage';
import { fakeHost } from '../../shell/core/testPage';
import { editorText, parseTemplateToEditorValue, previewTemplate } from './templates';
import { getDesktopUploadOptions, uploadBatch } from './uploads';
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
  expect(previewTemplate(`${template}${'很长'.repeat(60)}`)).toMatch(/^分析___最近___\n.{40,}$/);
  expect(previewTemplate('长'.repeat(80))).toHaveLength(60);
});

test('the first upload begins the conversation that the others join', async () => {
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:1');
  const files = ['图.PNG', '说明'].map((name) => new File(['x'], name));
  const seen: (string | null)[] = [];
  const begun = vi.fn();
  const entries = await uploadBatch({
    files,
    onConversation: begun,
    async upload(file, conversationId) {
      seen.push(conversationId);
      return { id: seen.length, name: `f-${file.name}`, original_name: file.name, conversation_id: 'c-7' };
    },
  });
  expect(seen).toEqual([null, 'c-7']);
  expect(begun).toHaveBeenCalledOnce();
  expect(entries).toEqual([
    { id: 1, name: '图.PNG', ext: 'png', thumbUrl: 'blob:1' },
    { id: 2, name: '说明', ext: '说明', thumbUrl: undefined },
  ]);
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
  const speech = Uint8Array.from({ length: 64 }, (_, index) => (index % 2 ? 168 : 88));
  const waiting = hearFrame(startVoice(0), silence, 7999);
  expect(waiting).toMatchObject({ level: 0, isOver: false });
  expect(hearFrame(waiting, silence, 8001).isOver).toBe(true);

  const spoken = hearFrame(waiting, speech, 8001);
  expect(spoken).toMatchObject({ level: 1, hasSpeech: true, silenceMs: 0, isOver: false });
  const pause = hearFrame(spoken, silence, 10_001);
  expect(pause).toMatchObject({ level: 0.85, silenceMs: 2000, isOver: false });
  expect(hearFrame(pause, silence, 10_002).isOver).toBe(true);
});
