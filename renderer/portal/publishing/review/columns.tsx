/*
 * Builds the columns and the filter conditions with which applications for publishing are listed.
 * Both are functions of the translator, so that their texts follow the language at the time of the
 * call. Cells and filter share KINDS and kindText, which keeps a kind called the same in both. A
 * flag for pending applications adds the unread dot and the icons of the status, while opening a
 * record is left to the callback.
 */
import { CloudUploadOutlined, RollbackOutlined } from '@ant-design/icons';
import { Badge, Button } from 'antd';
import type { Say, TextKey } from '../../../locales/texts';
import type { PublishRecord } from '../../../services/publishing';
import { formatTime } from '../../../shell/ui/list/formatTime';
import type { QueryCondition } from '../../../shell/ui/list/queryCondition';
import type { People } from '../../../shell/ui/organisation/people';
import type { DynamicColumn } from '../../../shell/ui/table/columns';

type Translate = Say<'pages/publishManage'>;

/** 0 data sheet, 1 analysis, 2 spreadsheet report, 3 form. */
const KINDS = [0, 1, 2, 3] as const;
/**
 * Only the types that ask for something stand here. The undefined in the value type makes callers
 * provide for the others.
 */
const ASKS: Record<number, { label: TextKey<'pages/publishManage'>; Icon: typeof RollbackOutlined } | undefined> = {
  0: { label: 'shenqingfabu_lei', Icon: CloudUploadOutlined },
  1: { label: 'shengqingquxiaofabu', Icon: RollbackOutlined },
};

/**
 * The search narrows the number to the literals from which the text key is built. A kind outside 0
 * to 3 gives an empty text, not a key that doesn't exist.
 */
function kindText(t: Translate, kind: number): string {
  const known = KINDS.find((one) => one === kind);
  return known === undefined ? '' : t(`kinds.${known}`);
}

/** Where items of a kind stand once they are published. */
const placeText = (t: Translate, { instance_type, publish_info }: PublishRecord): string => {
  // Targets without a folder name fall out, since flatMap dissolves the empty array: names A, ''
  // and B give A and B.
  const folders = (publish_info?.targets ?? []).flatMap(({ folder_name }) => folder_name || []);
  // Without folder names the join is empty and filtered out, so that no separator trails the first
  // text.
  return [t(instance_type === 0 ? 'qiyeshuju' : 'shujumenhu'), folders.join(t('jiange'))].filter(Boolean).join(' · ');
};

export function publishColumns(
  t: Translate,
  isPending: boolean,
  onOpen: (record: PublishRecord) => void,
): DynamicColumn<PublishRecord>[] {
  return [
    {
      key: 'instance_name',
      title: t('mingcheng'),
      dataIndex: 'instance_name',
      width: 200,
      sorter: { multiple: 1 },
      // Only an explicit false counts as unread; a record without is_read gets no dot.
      render: (name: string, record) => (
        <Badge dot={isPending && record.is_read === false}>
          <Button
            type="link"
            className="yqt-publish-name"
            onClick={(event) => {
              // Keeps the click on the name from handlers further up, which would otherwise hear
              // it as well.
              event.stopPropagation();
              onOpen(record);
            }}
          >
            {name}
          </Button>
        </Badge>
      ),
    },
    {
      key: 'publish_position',
      title: t('fabuweizhi'),
      sortField: 'publish_position',
      width: 180,
      sorter: { multiple: 4 },
      render: (_value, record) => placeText(t, record),
    },
    {
      key: 'instance_type',
      title: t('neirongleixing'),
      dataIndex: 'instance_type',
      width: 110,
      sorter: { multiple: 3 },
      render: (kind: number) => kindText(t, kind),
    },
    {
      key: 'type',
      title: t('zhuangtai'),
      dataIndex: 'type',
      width: 130,
      sorter: { multiple: 6 },
      render(type: number) {
        // Type 0 gives its own label and the cloud; type 7 takes the empty object apart and falls
        // back to yifabu without an icon.
        const { label = 'yifabu', Icon } = ASKS[type] ?? {};
        return (
          <>
            {isPending && Icon && <Icon aria-hidden />} {t(label)}
          </>
        );
      },
    },
    { key: 'user_name', title: t('shenqingren'), dataIndex: 'user_name', width: 90 },
    { key: 'create_time', title: t('shijian'), dataIndex: 'create_time', width: 140, sorter: true, render: formatTime },
  ];
}

/**
 * People may be left out, as while they are still being read: the applicant filter then has no
 * options. It is searched by the label, since the value is an id.
 */
export const publishFilters = (t: Translate, people: People = []): QueryCondition[] => [
  { key: 'search', label: t('mingcheng'), placeholder: t('qingshurumingcheng') },
  {
    key: 'instance_type',
    label: t('neirongleixing'),
    type: 'select',
    width: 180,
    placeholder: t('quanbu'),
    options: KINDS.map((value) => ({ value, label: kindText(t, value) })),
  },
  {
    key: 'user',
    label: t('shenqingren'),
    type: 'select',
    width: 200,
    placeholder: t('quanbu'),
    showSearch: true,
    optionFilterProp: 'label',
    options: people.map(({ id, label }) => ({ value: id, label })),
  },
];
