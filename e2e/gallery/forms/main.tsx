/**
 * Forms as people fill them in: `?form=rules&theme=dark&lang=en`, with `&width=600` for a narrow one and `&readOnly` for one
 * that only shows; `&record=1` opens a record. `&login` uses the sample server behind the gallery, see `vite.config.ts`.
 */
import '../../../renderer/index.css';
import { Button, Flex, Segmented } from 'antd';
import { Suspense, useState } from 'react';
import { createRoot } from 'react-dom/client';
import type { Json } from '../../../renderer/contracts/widget';
import { FormRender } from '../../../renderer/forms/render/FormRender';
import { useFormInstance } from '../../../renderer/forms/render/formInstance';
import { LoginAPI } from '../../../renderer/services/account';
import { checkDuplicateAPI } from '../../../renderer/services/form';
import { selfData } from '../../../renderer/shell/core/auth';
import { storage } from '../../../renderer/shell/core/storage';
import { ThemeProvider } from '../../../renderer/shell/core/theme';
import { i18n, translationsReady, useCurrentLanguage } from '../../../renderer/shell/core/translations';
import { SharedDataProvider } from '../../../renderer/shell/ui/organisation/SharedDataProvider';
import { recordsOf, samples } from './samples';

const query = new URLSearchParams(location.search);
// Both the theme and the language are settled before createRoot renders, and a missing `theme`
// overwrites an earlier dark choice with "false".
localStorage.setItem('theme_dark', String(query.get('theme') === 'dark'));
await translationsReady;
await i18n.changeLanguage(query.get('lang') ?? 'zh');

const globalProps: Json = { checkDuplicateAPI };
// The token is stored before selfData asks for the profile. The awaits at module level hold back
// the render, so the first form already gets the userProfile in globalProps.
if (query.has('login')) {
  const { token } = await LoginAPI({ username: 'demo', password: 'movara2026' });
  storage.set('token', token ?? '');
  globalProps.userProfile = await selfData();
}

/**
 * The form_id passed below is the number a sample's name starts with: "701 x" gives 701, while a
 * name such as "rules" gives NaN.
 */
function OneForm({ name }: { name: string }) {
  const form = useFormInstance();
  const { schemaLocale } = useCurrentLanguage();
  const [stored, setStored] = useState<Json>();
  // Records count from zero, so `record=1` opens the second one. A sample without records, or an
  // index past the end, gives undefined and the form starts without a record.
  const record = query.has('record') ? recordsOf(name)[Number(query.get('record'))] : undefined;
  // The state initialiser is used for its side effect: it fills the form during the first render,
  // before FormRender is mounted, and later renders do not repeat it, so edits are not
  // overwritten.
  useState(() => record && form.setValues(record));
  return (
    <>
      <FormRender
        form={form}
        schema={samples[name]}
        locale={schemaLocale === 'en-US' ? 'en-US' : 'zh-CN'}
        readOnly={query.has('readOnly') || undefined}
        globalProps={{ ...globalProps, form_id: Number.parseInt(name, 10) }}
        toolbar
        onFinish={setStored}
      />
      <Flex gap={8}>
        <Button type="primary" onClick={() => void form.submit()}>
          提交
        </Button>
        <Button onClick={() => form.resetFields()}>重置</Button>
        <Button disabled={!stored} onClick={() => stored && form.setValues(stored)}>
          打开已提交的记录
        </Button>
      </Flex>
      <pre>{JSON.stringify(stored, null, 2)}</pre>
    </>
  );
}

function Gallery() {
  // Without `form` the first sample is shown. The sample server's forms are spread in first, so
  // they lead the list.
  const [name, setName] = useState(query.get('form') ?? Object.keys(samples)[0]!);
  // A width that is missing, zero or not a number falls back to 960. The key on OneForm gives each
  // sample its own form instance and stored record, so nothing typed in one reaches the next.
  return (
    <main style={{ width: Number(query.get('width')) || 960, margin: '24px auto' }}>
      <Segmented options={Object.keys(samples)} value={name} onChange={setName} style={{ marginBottom: 24 }} />
      <OneForm key={name} name={name} />
    </main>
  );
}

createRoot(document.getElementById('root')!).render(
  <ThemeProvider>
    <Suspense>
      <SharedDataProvider>
        <Gallery />
      </SharedDataProvider>
    </Suspense>
  </ThemeProvider>,
);
