/*
 * Draws one form with controls that a label doesn't reach by itself, and looks each of them up by
 * role and spoken name. The names come from `mendSpokenNames`, which works on elements as they are
 * added to the document.
 */
import { DeleteOutlined, StarOutlined } from '@ant-design/icons';
import { Button, Form, Input, Radio, Rate, Slider, Transfer } from 'antd';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mendSpokenNames } from './spokenNames';
import { show } from './testUi';

// Has to run before `show`: the observer hears only of nodes added after it has started.
mendSpokenNames();

test('each control of a form is heard by its label, and texts without their icons', async () => {
  const rich = <div contentEditable ref={(editor) => editor?.setAttribute('role', 'textbox')} />;
  const entries = { dataSource: [{ key: '1', title: '红' }], render: ({ title }: { title: string }) => title };
  show(
    <Form initialValues={{ kind: 1 }}>
      <Form.Item name="kind" label="类型">
        <Radio.Group options={[{ value: 1, label: '出差' }]} />
      </Form.Item>
      <Form.Item name="share" label="占比">
        <Slider />
      </Form.Item>
      <Form.Item label="备注">{rich}</Form.Item>
      <Form.Item label="评分">
        <Rate count={2} />
      </Form.Item>
      <Form.Item label="颜色">
        <Transfer {...entries} />
      </Form.Item>
      <Form.Item label="名称">
        <Input aria-label="全名" />
      </Form.Item>
      <Input.Search placeholder="搜索字段" />
      <Button icon={<DeleteOutlined />}>删除</Button>
      <StarOutlined aria-label="已收藏" />
    </Form>,
  );
  for (const [role, name] of [
    ['radiogroup', '类型'],
    ['slider', '占比'],
    ['textbox', '备注'],
    ['radio', '2'],
    ['checkbox', '红'],
    ['textbox', '全名'],
    ['button', '搜索字段'],
    ['button', '删除'],
    ['img', '已收藏'],
  ] as const) {
    // The name must begin with the text, so an icon that is still heard would fail the test by
    // putting its English name before 删除. The input keeps its own 全名 over the label 名称, and a star
    // is called by its position.
    await expect.element(page.getByRole(role, { name: new RegExp(`^${name}`) })).toBeInTheDocument();
  }
});
