import type { FormProps } from 'antd';
import type { TFunction } from 'i18next';
import { type ComponentType, createContext, useContext } from 'react';
import type { Json } from '../../contracts/widget';
import type { FormEngine } from './engine';
import type { FieldItemProps, ListItemProps } from './field/RenderCore';
import type { FormInstance } from './formInstance';
import type { FormLocale, WidgetMap } from './registry';

/** Settings of the whole form, as its schema or its page gives them. */
export interface FormLayout {
  displayType: string;
  column: number;
  labelWidth?: number;
  labelCol?: unknown;
  fieldCol?: unknown;
  maxWidth?: string;
  readOnly?: boolean;
  disabled?: boolean;
}

export interface GlobalConfig extends Json {
  /** Where upload widgets post to. */
  uploadAction?: string;
  /** Draws fields without evaluating their templates. */
  mustacheDisabled?: boolean;
}

/** What every part of a drawn form can read. */
export interface RenderContext {
  locale: FormLocale;
  widgets: WidgetMap;
  /** Those that show a value which can't be changed, where a widget has such a one. */
  readOnlyWidgets: WidgetMap;
  methods: Readonly<Record<string, unknown>>;
  form: FormInstance;
  globalProps: Json;
  globalConfig: GlobalConfig;
  layout: FormLayout;
  mapping?: Readonly<Record<string, string>>;
  validateTrigger?: FormProps['validateTrigger'];
  /** The renderer's own texts, in the language of the form: `t('upload_success')`. */
  t: TFunction;
  engine: FormEngine;
  /** The frames that desktop and phone put around fields and lists. */
  FieldItem: ComponentType<FieldItemProps>;
  ListItem: ComponentType<ListItemProps>;
}

export const RenderContextHolder = createContext<RenderContext | undefined>(undefined);

export function useRenderContext(): RenderContext {
  const context = useContext(RenderContextHolder);
  if (!context) throw new Error('This belongs inside a FormRender');
  return context;
}

export const useFormText = (): TFunction => useRenderContext().t;

export const languageOf = (locale: FormLocale): 'zh' | 'en' => (locale === 'zh-CN' ? 'zh' : 'en');

/** The namespace of the renderer's texts. */
export const FORM_TEXTS = 'components/formRender';
