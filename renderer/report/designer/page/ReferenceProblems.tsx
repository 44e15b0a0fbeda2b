/*
 * Lists the reference problems found in a report and asks whether to save in spite of them. The
 * list sorts them once for each array it is given and draws a growing first part of it, while the
 * dialog's two buttons settle a promise of true or false for the caller.
 */
import { Tag } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../../shell/core/translations';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { displayText } from '../../../widgets/base/texts';
import { REF_CATEGORY_LABEL, type ReportRefProblem } from '../toolbar/check/messages';

/** More are drawn when the author comes near the end: a deleted dataset may be named in thousands of cells. */
const PORTION = 100;

/**
 * Within a sheet, errors come first: if other is an error and one is not, 1 - 0 gives 1 and puts
 * one behind. A zero falls through to the next key.
 */
const inOrder = (one: ReportRefProblem, other: ReportRefProblem): number =>
  one.sheetName.localeCompare(other.sheetName) ||
  Number(other.severity === 'error') - Number(one.severity === 'error') ||
  one.category.localeCompare(other.category);

export function RefProblemsList({ problems = [] }: { problems?: readonly ReportRefProblem[] }) {
  const { t } = useTranslation('pages/reportDesigner');
  const sorted = useMemo(() => problems.toSorted(inOrder), [problems]);
  const [count, setCount] = useState(PORTION);
  return (
    <ul
      className="yqt-report-problems"
      onScroll={({ currentTarget: { scrollTop, clientHeight, scrollHeight } }) => {
        // Fires once less than a screenful is left below: at 400 high and 2500 in all, from a
        // scrollTop above 1700. With 250 problems the count goes 100, 200, 250 and stays there.
        if (scrollTop + 2 * clientHeight > scrollHeight) setCount((last) => Math.min(last + PORTION, sorted.length));
      }}
    >
      {sorted.slice(0, count).map(({ severity, sheetName, category, message }, place) => (
        <li key={place}>
          <Tag color={severity === 'error' ? 'red' : 'orange'}>
            {t(severity === 'error' ? 'mayFail' : 'mayBeWrong')}
          </Tag>
          {sheetName && t('ofSheet', { name: sheetName })}
          <small>{displayText(REF_CATEGORY_LABEL[category] ?? category)}</small> {message}
        </li>
      ))}
    </ul>
  );
}

/** Whether the author saves all the same. */
export const showRefProblemsModal = (problems: readonly ReportRefProblem[]): Promise<boolean> =>
  new Promise((resolve) => {
    showConfirm({
      title: i18n.t('pages/reportDesigner:problems', { count: problems.length }),
      content: <RefProblemsList problems={problems} />,
      okText: i18n.t('pages/reportDesigner:saveAnyway'),
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
  });
