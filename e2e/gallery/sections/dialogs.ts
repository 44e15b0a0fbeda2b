/*
 * Lays out buttons that open modals, confirmations, notices and a bottom sheet, so no dialog shows
 * until a button is clicked. A sample's build turns a map of labels to actions into a row of
 * buttons and returns those buttons. The dialogs are made inside the click handlers and not
 * returned, so whoever holds the buttons has no handle on a dialog that is open.
 */
import { LmButton } from '../../../renderer/widgets/button/LmButton';
import { LmInput } from '../../../renderer/widgets/input/LmInput';
import { LmMessage } from '../../../renderer/widgets/message/LmMessage';
import { LmMobilePopup } from '../../../renderer/widgets/mobile/LmMobilePopup';
import { LmModal } from '../../../renderer/widgets/modal/LmModal';
import { BasicModal } from '../../../renderer/widgets/report/BasicModal';
import type { SectionFactory } from '../section';

export const dialogs: SectionFactory = (say) => {
  // The keys become the button labels, so two actions with the same label in one map would
  // collapse into a single button. Whatever an action returns, a widget or a promise, is dropped
  // by void.
  const buttons = (actions: Record<string, () => unknown>) => (holder: HTMLElement) =>
    Object.entries(actions).map(
      ([children, onClick]) => new LmButton(holder, { children, onClick: () => void onClick() }),
    );
  const texts = { okText: say('确定', 'OK'), cancelText: say('取消', 'Cancel') };
  // Serves as onOk of the rename modal and returns a promise that resolves, without a value, after
  // 1.5 seconds.
  const wait = () => new Promise((resolve) => setTimeout(resolve, 1500));
  // Builds new fields on every call, because a DOM node has one parent at a time and two dialogs
  // could not share it.
  const form = () => {
    const fields = document.createElement('div');
    new LmInput(fields, { placeholder: say('名称', 'Name') });
    return fields;
  };
  return {
    id: 'dialog',
    title: say('对话框与消息', 'Dialogs and notices'),
    samples: [
      {
        label: say('对话框', 'Modal'),
        build: buttons({
          [say('编辑', 'Edit')]: () =>
            new LmModal({
              ...texts,
              title: say('重命名报表', 'Rename report'),
              content: form(),
              onOk: wait,
              open: true,
            }),
          [say('居中', 'Centred')]: () =>
            new LmModal({
              ...texts,
              title: say('说明', 'Note'),
              content: say('居中显示', 'In the middle'),
              centered: true,
              open: true,
            }),
          [say('报表对话框', 'Report dialog')]: () =>
            new BasicModal({ title: say('打印设置', 'Print settings'), content: form(), width: 400 }).open(),
        }),
      },
      {
        label: say('询问', 'Confirm'),
        build: buttons({
          [say('删除', 'Delete')]: () =>
            LmModal.confirm({
              ...texts,
              title: say('确定删除该报表吗？', 'Delete this report?'),
              content: say('删除后可在回收站恢复', 'It can be restored from the recycle bin'),
            }),
          [say('警告', 'Warning')]: () =>
            LmModal.warning({ okText: texts.okText, title: say('模板版本不一致', 'The template has another version') }),
        }),
      },
      {
        label: say('消息', 'Notices'),
        // Takes the holder itself, unlike the other samples, because the last notice needs it as
        // its container.
        build: (holder) =>
          buttons({
            [say('成功', 'Success')]: () => LmMessage.success(say('保存成功', 'Saved')),
            [say('错误', 'Error')]: () => LmMessage.error(say('保存失败', 'Not saved')),
            [say('警告', 'Warning')]: () => LmMessage.warning(say('数据超过一万行', 'More than ten thousand rows')),
            [say('提示', 'Info')]: () => LmMessage.info(say('报表已发布', 'The report is published')),
            [say('加载', 'Loading')]: () => LmMessage.loading(say('正在导出…', 'Exporting…')),
            [say('面板内', 'Within a panel')]: () =>
              LmMessage.warning(say('请选择大区', 'Choose a region'), 0, { container: holder, closable: true }),
          })(holder),
      },
      {
        label: say('底部弹层', 'Bottom sheet'),
        build: buttons({
          [say('打开', 'Open')]: () => {
            const sheet = new LmMobilePopup({
              title: say('选择日期', 'Choose a date'),
              confirmText: texts.okText,
              cancelText: texts.cancelText,
            });
            // Styled and filled before show, so the sheet has its content when it appears.
            sheet.contentElement.style.padding = '48px 16px';
            sheet.contentElement.textContent = say('内容', 'Content');
            sheet.show();
          },
        }),
      },
    ],
  };
};
