/*
 * Offers the models of a tree in a dropdown, grouped by provider, with the chosen one named on the
 * button. The selection belongs to the parent: value comes in, is looked up in the tree, and a
 * click reports the new one through onChange. With no models to offer, the menu gives way to a
 * retry button or to nothing.
 */
import { CheckOutlined, DownOutlined } from '@ant-design/icons';
import type { MenuProps } from 'antd';
import { useTranslation } from 'react-i18next';
import type { ModelNode } from '../../services/agent/models';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import { findModel } from './models';
import { ToolButton } from './parts';

interface ModelSelectProps {
  tree: readonly ModelNode[];
  value: string | number | null | undefined;
  onChange(id: string | number): void;
  /** Where they could not be read. */
  onRetry?(): void;
}

export function ModelSelect({ tree, value, onChange, onRetry }: ModelSelectProps) {
  const { t } = useTranslation('pages/dataApplication');
  const current = findModel(tree, value);
  // Providers without models would be empty groups. If none is left, the list counts as lost.
  const providers = tree.filter((provider) => provider.children?.length);
  if (!providers.length) {
    const text = t('aiAgent.modelsLost');
    return onRetry ? (
      <ToolButton className="chat-sdk-model" label={text} icon={null} text={text} onClick={onRetry} />
    ) : null;
  }
  // Group keys carry a prefix and the index, while model keys are the values as strings. Models
  // without a value, or marked as not selectable, are listed but disabled.
  const items: MenuProps['items'] = providers.map((provider, index) => ({
    key: `provider-${index}`,
    type: 'group',
    label: provider.title,
    children: provider.children?.map((model) => ({
      key: String(model.value),
      label: model.title,
      disabled: model.selectable === false || !model.value,
      extra: model === current && <CheckOutlined />,
    })),
  }));
  return (
    <ChoiceMenu
      placement="topRight"
      menu={{
        items,
        selectedKeys: current ? [String(current.value)] : [],
        // The menu returns keys as strings, so the model is looked up again to report its value as
        // the tree holds it, a number for instance. The key itself goes out if nothing is found.
        onClick: ({ key }) => onChange(findModel(tree, key)?.value ?? key),
        style: { maxHeight: '50vh', overflowY: 'auto' },
      }}
    >
      <ToolButton
        className="chat-sdk-model"
        label={t('aiAgent.model')}
        icon={null}
        text={
          <>
            {current?.title ?? t('aiAgent.model')} <DownOutlined />
          </>
        }
      />
    </ChoiceMenu>
  );
}
