/*
 * Edits the address of a picture as plain text, with an eye icon in the input that opens a
 * preview. Input and preview share one value, and without a value the preview shows a drawn
 * placeholder. For display the address becomes an `img` element.
 */
import { EyeOutlined } from '@ant-design/icons';
import { Input, Popover } from 'antd';
import { serverAddress } from '../../../shell/core/serverAddress';
import { useFormText } from '../context';
import { escapeHtml } from '../displayValue';
import { registerWidget, type WidgetProps } from '../registry';
import { controlProps } from './controlProps';

/** Where there is no picture yet. */
const PLACEHOLDER = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="160" height="120"><rect width="160" height="120" fill="#f0f0f0"/><circle cx="55" cy="42" r="10" fill="#bfbfbf"/><path d="M20 100l38-40 24 22 18-16 40 34z" fill="#bfbfbf"/></svg>',
)}`;

function ImagePreviewIcon({ value }: { value?: string }) {
  const t = useFormText();
  return (
    <Popover
      placement="bottom"
      classNames={{ root: 'fr-preview' }}
      content={
        <img className="fr-preview-image" src={value ? serverAddress(value) : PLACEHOLDER} alt={t('img_src_error')} />
      }
    >
      <EyeOutlined />
    </Popover>
  );
}

/** The address of a picture, with a look at it. */
function ImageInput({ value: stored, onChange, ...props }: WidgetProps<string>) {
  const value = typeof stored === 'string' ? stored : undefined; // the field may have held files before
  return (
    <Input
      {...controlProps('input', props)}
      value={value}
      onChange={({ target }) => onChange?.(target.value)}
      suffix={<ImagePreviewIcon value={value} />}
    />
  );
}

registerWidget({
  widget: 'imageInput',
  component: ImageInput,
  // `text` keeps the address as stored, while `html` takes it through `serverAddress` as the
  // preview does. It is escaped after that, since a quote in it would otherwise end the `src`
  // attribute.
  display: (value) => ({
    text: String(value),
    html: `<img class="img-thumb" src="${escapeHtml(serverAddress(String(value)))}" alt="">`,
  }),
});
