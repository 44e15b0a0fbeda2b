/*
 * Declares what can be set on a text control: one of six ways to match, kept under filterType, a
 * hint text, and a default value nested in the switch setDefault.
 */
import type { Choice } from '../../../../charts/core/definition/Block';
import { choice } from '../../../../charts/core/definition/blocks/settings';
import { controlSchema, text, toggle } from '../base/schema';

const MATCHES: Choice[] = [
  { name: 'mohupipei', value: 'obscure' },
  { name: 'jingquepipei', value: 'accurate' },
  { name: 'kaitoushi', value: 'start' },
  { name: 'jieweishi', value: 'end' },
  { name: 'bubaohan', value: 'noObscure' },
  { name: 'budengyu', value: 'noAccurate' },
];

export const inputSchema = controlSchema({
  effect: [
    choice('pipeifangshi', 'filterType', MATCHES),
    text('tishiwenzi', 'textTips'),
    toggle('shezhimorenzhi', 'setDefault', [text('morenzhi', 'defaultValue')]),
  ],
});
