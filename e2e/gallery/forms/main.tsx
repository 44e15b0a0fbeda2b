/** Forms as people fill them in: `?form=rules&theme=dark&lang=en`, with `&width=600` for a narrow one. */
import '../../../renderer/index.css';
import { Button, Segmented } from 'antd';
import { Suspense, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { FormRender } from '../../../renderer/forms/render/FormRender';
import { useFormInstance } from '../../../renderer/forms/render/formInstance';
import { ThemeProvider } from '../../../renderer/shell/core/theme';
import { i18n, translationsReady, useCurrentLanguage } from '../../../renderer/shell/core/translations';
import { samples } from './samples';

const query = new URLSearchParams(location.search);
localStorage.setItem('theme_dark', String(query.get('theme') === 'dark'));
await translationsReady;
await i18n.changeLanguage(query.get('lang') ?? 'zh');

function FormPage() {
  const form = useFormInstance();
  const { schemaLocale } = useCurrentLanguage();
  const [name, setName] = useState(query.get('form') ?? Object.keys(samples)[0]!);
  const [stored, setStored] = useState<unknown>();
  return (
    <main style={{ width: Number(query.get('width')) || 960, margin: '24px auto' }}>
      <Segmented options={Object.keys(samples)} value={name} onChange={setName} style={{ marginBottom: 24 }} />
      <FormRender
        key={name}
        form={form}
        schema={samples[name]}
        locale={schemaLocale === 'en-US' ? 'en-US' : 'zh-CN'}
        onFinish={setStored}
        footer={
          <Button type="primary" onClick={() => void form.submit()}>
            OK
          </Button>
        }
      />
      <pre>{JSON.stringify(stored, null, 2)}</pre>
    </main>
  );
}

createRoot(document.getElementById('root')!).render(
  <ThemeProvider>
    <Suspense>
      <FormPage />
    </Suspense>
  </ThemeProvider>,
);
