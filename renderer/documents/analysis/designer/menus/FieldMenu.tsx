/*
 * Offers, above a chosen field, the ways to sum up its values, the format and the removal. The
 * current choice is read from the field's token attributes, and each change writes a full set of
 * them back through one command. Removal deletes the selection, so the field must be the selected
 * node.
 */
import { DeleteOutlined, DownOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { deleteSelection } from 'prosemirror-commands';
import type { Command } from 'prosemirror-state';
import { useTranslation } from 'react-i18next';
import { ChoiceMenu } from '../../../../shell/ui/menu/ChoiceMenu';
import { ToolButton } from '../../../../shell/ui/richText/tools';
import { displayText } from '../../../../widgets/base/texts';
import { aggregatesFor, DOCUMENT_FIELD_AGGREGATES, type DocumentFieldAggregate } from '../../fields/aggregate';
import { readToken, type TokenAttributes } from '../../fields/token';
import { setAttributes } from '../commands';
import { editFormat } from '../editFormat';
import { Floating } from './Floating';

interface FieldMenuProps {
  anchor: Element;
  position: number;
  attributes: TokenAttributes;
  run(command: Command): void;
}

/** What a chosen field shows of its values. */
export function FieldMenu({ anchor, position, attributes, run }: FieldMenuProps) {
  const { t } = useTranslation('pages/analysisDocument');
  const { aggregate, type } = readToken(attributes);
  // A key without an entry in the table is shown as it is.
  const nameOf = (key: string) => displayText(DOCUMENT_FIELD_AGGREGATES[key as DocumentFieldAggregate] ?? key);
  // The token attributes are stored as one object under a single node attribute, so whoever calls
  // this must pass the whole set and not just what differs.
  const change = (own: TokenAttributes) => run(setAttributes(position, { attributes: own }));
  return (
    <Floating anchor={anchor} side="above" label={t('field')}>
      <ChoiceMenu
        menu={{
          selectable: true,
          selectedKeys: [aggregate],
          items: aggregatesFor(type).map((key) => ({ key, label: nameOf(key) })),
          // The old attributes are spread first, as the format and the rest would be lost
          // otherwise.
          onClick: ({ key }) => change({ ...attributes, 'data-doc-field-aggregate': key }),
        }}
      >
        <Button type="text" size="small">
          {nameOf(aggregate)} <DownOutlined />
        </Button>
      </ChoiceMenu>
      <Button type="text" size="small" onClick={() => void editFormat(attributes, change)}>
        {t('format')}
      </Button>
      <ToolButton label={t('remove')} icon={<DeleteOutlined />} onClick={() => run(deleteSelection)} />
    </Floating>
  );
}
