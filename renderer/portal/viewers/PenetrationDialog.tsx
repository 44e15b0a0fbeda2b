/*
 * Edits where a click leads, in a modal form that its host opens through `show`. That call stores
 * a copy of the link with the host's fields and parameters, starts loading the possible targets
 * and opens the modal. The form then shows inputs according to `linkType` and `openType`, and on
 * confirmation its values pass through `confirmedLink` to `onSubmit`. TargetSelect and
 * ParameterRows share the loaded targets.
 */
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { PenetrationConfig } from '../../contracts/dashboard';
import type { QueryParam } from '../../contracts/query';
import { useBasicModal } from '../../shell/ui/dialog/useBasicModal';
import { FormModal } from '../../shell/ui/form/FormModal';
import { confirmedLink, type LinkTargetChoice, loadLinkTargets } from './linkChoices';
import { type LinkField, ParameterRows } from './ParameterRows';
import { TargetSelect } from './TargetSelect';

/** A link with what its host can give it. */
export interface EditedLink extends PenetrationConfig {
  /** The filter controls whose values a link can take along. */
  filterChartData?: LinkField[];
  /** The fields of what is clicked. */
  selectList?: LinkField[];
  columnsList?: LinkField[];
}

export interface PenetrationDialogHandle {
  /** `params` are the query parameters of the host itself, whose values go along like fields. */
  show(link?: EditedLink | null, showLinkType?: boolean, params?: QueryParam[]): void;
}

interface PenetrationDialogProps {
  onSubmit(link: PenetrationConfig): void;
  onCancel?(): void;
  ref?: Ref<PenetrationDialogHandle>;
}

const INSIDE = 1;
const OUTSIDE = 2;
/**
 * Lies under the link given to `show`, so a link of just `{ openType: 3 }` still gets link type 1,
 * version 1 and an empty parameter list.
 */
const NEW_LINK: PenetrationConfig = { linkType: INSIDE, openType: 1, version: 1, params: [] };

const NO_TARGETS: readonly LinkTargetChoice[] = [];

/** Where a click on a cell, a chart or a button leads. Designers open it by its reference. */
export function PenetrationDialog({ onSubmit, onCancel, ref }: PenetrationDialogProps) {
  const { t } = useTranslation('components/penetration');
  const [edited, setEdited] = useState<{ link: EditedLink; showLinkType: boolean; params: QueryParam[] }>({
    link: NEW_LINK,
    showLinkType: false,
    params: [],
  });
  const [targets, setTargets] = useState(NO_TARGETS);
  // Holds the running or finished request. It is a ref because a change to it needs no render.
  const loading = useRef<Promise<void>>(undefined);
  const modal = useBasicModal({ onOk: (values: PenetrationConfig) => onSubmit(confirmedLink(values)), onCancel });

  /** Once for the dialog; after a failure the next opening tries again. */
  function load(): void {
    // A second opening finds the promise and sends nothing, even while the first request is still
    // running. A failure empties the ref, which is what allows another attempt.
    loading.current ??= loadLinkTargets().then(setTargets, (error) => {
      console.error('[PenetrationDialog]', error);
      loading.current = undefined;
    });
  }
  useImperativeHandle(ref, () => ({
    show(link, showLinkType = false, params = []) {
      // The clone keeps edits off the host's own object until they are submitted. Null or a
      // missing link gives a new one.
      setEdited({ link: { ...NEW_LINK, ...structuredClone(link ?? {}) }, showLinkType, params });
      load();
      modal.show();
    },
  }));

  const { link, showLinkType, params } = edited;
  // The lists only feed the choices, so they are taken out here and don't enter the form data with
  // the saved link.
  const { filterChartData: controls = [], selectList = [], columnsList = [], ...saved } = link;
  // A query parameter has no separate value to offer, so its name serves as both label and value.
  const fields = [...selectList, ...columnsList, ...params.map(({ name }) => ({ name, value: name }))];
  // Tests for "not outside" and not for "inside", so a link type other than 2 gets the target
  // select, also when the radio for the type isn't shown.
  const inside = { condition: { field: 'linkType', operator: 'not_equals', value: OUTSIDE } };
  // The link type may be stored as text or be missing: "2" becomes 2, and anything that isn't 2 as
  // a number becomes 1, so the radio and the conditions find a value they know.
  return (
    <FormModal<PenetrationConfig>
      title={t('shezhi')}
      width={720}
      formData={{ ...saved, linkType: Number(saved.linkType) === OUTSIDE ? OUTSIDE : INSIDE }}
      {...modal.modalProps}
      fields={[
        ...(showLinkType
          ? [
              {
                name: 'linkType' as const,
                label: t('lianjieleixing'),
                type: 'radio' as const,
                options: [
                  { value: INSIDE, label: t('pingtainei') },
                  { value: OUTSIDE, label: t('waibudizhi') },
                ],
              },
            ]
          : []),
        {
          name: 'linkUrl',
          label: t('dizhi'),
          type: 'input',
          placeholder: 'https://',
          rules: [{ required: true, whitespace: true, message: t('qingshurudizhi') }],
          dependency: { condition: { field: 'linkType', value: OUTSIDE } },
        },
        {
          name: 'reportId',
          label: t('mubiao'),
          type: 'custom',
          rules: [{ required: true, message: t('qingxuanzemubiao') }],
          // Gets the form itself besides the targets, since a choice here is more than one value:
          // ParameterRows also reads `reportType` from the form.
          customRender: (_field, form) => <TargetSelect form={form} targets={targets} />,
          dependency: inside,
        },
        {
          name: 'openType',
          label: t('dakaifangshi'),
          type: 'radio',
          options: [1, 2, 3].map((value) => ({ value, label: t(`openTypes.${value}`) })),
        },
        ...(['width', 'height'] as const).map((side) => ({
          name: ['style', side] as ['style', typeof side],
          label: t(side),
          type: 'input' as const,
          placeholder: side === 'width' ? '960' : '540',
          dependency: { condition: { field: 'openType', value: 3 } },
        })),
        {
          name: 'params',
          label: t('canshu'),
          type: 'custom',
          // Rows stay available for both link types; for an outside address without a matching
          // target, parameter names are simply typed.
          customRender: (_field, form) => <ParameterRows form={form} targets={targets} {...{ fields, controls }} />,
        },
      ]}
    />
  );
}
