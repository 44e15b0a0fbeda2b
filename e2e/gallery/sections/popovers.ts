/*
 * Shows popovers and tooltips, each anchored to a button of its own. Both helpers create the
 * button first, because the popover or tooltip needs the button's root element, and then return
 * the two together.
 */
import { LmButton } from '../../../renderer/widgets/button/LmButton';
import { LmPopover, type PopoverOptions } from '../../../renderer/widgets/popover/LmPopover';
import { LmTooltip } from '../../../renderer/widgets/popover/LmTooltip';
import type { SectionFactory } from '../section';

export const popovers: SectionFactory = (say) => {
  // The options are spread after the shared title and content, so a sample could replace these
  // too. An empty object, as in the first hover sample, leaves trigger and placement to the
  // popover's own defaults.
  const card = (label: string, options: PopoverOptions) => (holder: HTMLElement) => {
    const button = new LmButton(holder, { children: label });
    const title = say('数据来源', 'Source');
    const content = say('销售明细表，每小时更新', 'Sales details, updated hourly');
    return [button, new LmPopover(button.rootElement, { title, content, ...options })];
  };
  // Varies the placement alone; the tooltip's text is the same in both samples.
  const tip = (placement: PopoverOptions['placement']) => (holder: HTMLElement) => {
    const button = new LmButton(holder, { children: say('刷新', 'Refresh') });
    return [
      button,
      new LmTooltip(button.rootElement, { title: say('重新读取数据', 'Read the data again'), placement }),
    ];
  };
  return {
    id: 'popover',
    title: say('气泡与提示', 'Popover and tooltip'),
    samples: [
      { label: say('悬停', 'Hover'), build: card(say('悬停查看', 'Hover me'), {}) },
      {
        label: say('点击', 'Click'),
        build: card(say('点击查看', 'Click me'), { trigger: 'click', placement: 'right' }),
      },
      {
        label: say('无箭头', 'No arrow'),
        build: card(say('悬停查看', 'Hover me'), { showArrow: false, placement: 'bottomLeft' }),
      },
      { label: say('提示', 'Tooltip'), build: tip('top') },
      { label: say('左侧提示', 'Tooltip left'), build: tip('left') },
    ],
  };
};
