import { ConfigProvider, type ConfigProviderProps, Form, type FormProps } from 'antd';
import enUS from 'antd/locale/en_US';
import zhCN from 'antd/locale/zh_CN';
import dayjs from 'dayjs';
import isEqualWith from 'lodash/isEqualWith';
import { type ComponentType, type ReactNode, useEffect, useId, useLayoutEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useStore } from 'zustand';
import type { FormSchema } from '../../contracts/form';
import type { Json } from '../../contracts/widget';
import { FORM_TEXTS, type GlobalConfig, languageOf, type RenderContext, RenderContextHolder } from './context';
import { FormEngine } from './engine';
import { EmptyForReader } from './field/EmptyForReader';
import { type FieldItemProps, type ListItemProps, LockAround, renderCore } from './field/RenderCore';
import { type FormInstance, linkOf } from './formInstance';
import { PrintToolbar, type ToolbarSetting } from './print/PrintToolbar';
import { type AnyWidget, type FormLocale, type WidgetDefinition, type WidgetMap, widgetDefinitions } from './registry';
import { lockIn } from './schema/locked';
import type { DataPath } from './schema/paths';

/** Settings that the schema may hold too; there they win. */
interface LayoutProps {
  /** Where labels stand: "column" above the controls, "row" beside them, "inline" in one line with them. */
  displayType?: string;
  column?: number;
  labelWidth?: number;
  labelCol?: unknown;
  fieldCol?: unknown;
  maxWidth?: string;
}

export interface FormRenderProps
  extends LayoutProps,
    Omit<FormProps, 'form' | 'onFinish' | 'onFinishFailed' | 'labelCol' | 'disabled' | 'initialValues'> {
  form: FormInstance;
  schema?: FormSchema;
  /** The client's language, `schemaLocale` of `useCurrentLanguage`. */
  locale?: FormLocale;
  configProvider?: ConfigProviderProps;
  theme?: ConfigProviderProps['theme'];
  /** Further widgets, or others in place of the registered ones. */
  widgets?: WidgetMap;
  /** Functions that fields name in their `methods`. */
  methods?: Readonly<Record<string, unknown>>;
  /** For all widgets: `userProfile`, `form_id`, `share_uid` and what else they read. */
  globalProps?: Json;
  globalConfig?: GlobalConfig;
  readOnly?: boolean;
  disabled?: boolean;
  /** Whether the values of hidden fields are left out on submit; they are, by default. */
  removeHiddenData?: boolean;
  runInitialReactions?: boolean;
  /** By flat key, or "#" for every change. */
  watch?: Readonly<Record<string, (value: unknown, index: unknown) => void>>;
  /** May give other values, or false to stop. */
  beforeFinish?(values: Json): unknown;
  /** The form is busy until it has ended; what it throws comes out of `submit`. */
  onFinish?(values: Json): unknown;
  onFinishFailed?(failure: { errorFields: { name: DataPath; errors: string[] }[]; values: Json }): void;
  onMount?(): void;
  /** The bar above the fields, with its print button: true, its settings, or what draws it. */
  toolbar?: ToolbarSetting;
  /** Under the fields. */
  footer?: ReactNode;
  /** Beside it. */
  operateExtra?: ReactNode;
  /** Laid over the default widgets of fields that name none. */
  mapping?: Readonly<Record<string, string>>;
}

export interface FormParts {
  /** Which component of a registered widget this form draws. */
  widgets(definition: WidgetDefinition): ComponentType<never> | undefined;
  FieldItem: ComponentType<FieldItemProps>;
  ListItem: ComponentType<ListItemProps>;
}

const EMPTY = {};
const NO_SCHEMA: FormSchema = { type: 'object', properties: {} };

const LAYOUTS: Readonly<Record<string, FormProps['layout']>> = {
  column: 'vertical',
  row: 'horizontal',
  inline: 'inline',
};

const widgetMap = (choose: (definition: WidgetDefinition) => ComponentType<never> | undefined): WidgetMap =>
  Object.fromEntries(
    widgetDefinitions().flatMap((definition) => {
      const component = choose(definition);
      return component ? [[definition.widget, component as unknown as AnyWidget]] : [];
    }),
  );

/** The record of before for as long as it says the same: pages write theirs anew each time that they are drawn. */
function useSame<Value extends object | undefined>(value: Value): Value {
  const [kept, keep] = useState(value);
  if (
    kept === value ||
    isEqualWith(kept, value, (one, other, key) => (key === undefined ? undefined : one === other))
  ) {
    return kept;
  }
  keep(value);
  return value;
}

/** The desktop's form and the phone's are this one with other parts. */
export function createFormRender(parts: FormParts) {
  return function FormRender(props: FormRenderProps): ReactNode {
    if (props.form) return <DrawnForm {...props} parts={parts} />;
    console.warn('Please provide a form instance to FormRender');
    return null;
  };
}

function DrawnForm({ parts, ...props }: FormRenderProps & { parts: FormParts }) {
  const {
    form,
    schema = NO_SCHEMA,
    locale = 'zh-CN',
    configProvider: givenProvider,
    theme,
    widgets: givenWidgets,
    methods: givenMethods = EMPTY,
    validateMessages: givenMessages,
    globalProps: givenProps = EMPTY,
    globalConfig: givenConfig = EMPTY,
    displayType,
    column,
    labelWidth,
    labelCol,
    fieldCol,
    maxWidth,
    readOnly,
    disabled,
    removeHiddenData = true,
    runInitialReactions = true,
    watch,
    beforeFinish,
    onFinish,
    onFinishFailed,
    onMount,
    toolbar,
    footer,
    operateExtra,
    mapping: givenMapping,
    validateTrigger,
    className = '',
    ...libraryProps
  } = props;
  const widgets = useSame(givenWidgets);
  const methods = useSame(givenMethods);
  const globalProps = useSame(givenProps);
  const globalConfig = useSame(givenConfig);
  const mapping = useSame(givenMapping);
  const configProvider = useSame(givenProvider);
  const validateMessages = useSame(givenMessages);
  const { t } = useTranslation(FORM_TEXTS, { lng: languageOf(locale) });
  const [library] = Form.useForm();
  const name = useId(); // two forms on a page may have the same fields
  const settings = {
    ...{ globalProps, globalConfig, removeHiddenData, runInitialReactions },
    ...{ watch, beforeFinish, onFinish, onFinishFailed },
  };
  const [engine] = useState(() => new FormEngine(library, schema, linkOf(form).start, settings));
  const [initialValues] = useState(() => engine.store.getState().values);
  engine.settings = settings;

  const drawn = useStore(engine.store, (state) => state.schema);
  const drawing = useStore(engine.store, (state) => state.drawing);

  useLayoutEffect(() => engine.setSchema(schema), [engine, schema]);
  useLayoutEffect(() => {
    const link = linkOf(form);
    link.form = engine.form;
    const end = engine.start();
    return () => {
      end();
      if (link.form !== engine.form) return; // another form has taken over
      link.form = undefined;
      link.start = undefined;
    };
  }, [engine, form]);
  useLayoutEffect(() => void dayjs.locale(locale === 'en-US' ? 'en' : 'zh-cn'), [locale]);
  useEffect(() => onMount?.(), []);

  const layout = useMemo(() => {
    const own = schema as LayoutProps;
    return {
      displayType: own.displayType ?? displayType ?? 'column',
      column: own.column ?? column ?? 1,
      labelWidth: own.labelWidth ?? labelWidth,
      labelCol: own.labelCol ?? labelCol,
      fieldCol: own.fieldCol ?? fieldCol,
      maxWidth: own.maxWidth ?? maxWidth,
      readOnly,
      disabled,
    };
  }, [schema, displayType, column, labelWidth, labelCol, fieldCol, maxWidth, readOnly, disabled]);

  const context = useMemo<RenderContext>(
    () => ({
      locale,
      widgets: { ...widgetMap(parts.widgets), ...widgets },
      // A page's own widget shows its values itself.
      readOnlyWidgets: widgetMap(({ widget, readOnlyComponent }) =>
        widgets && Object.hasOwn(widgets, widget) ? undefined : readOnlyComponent,
      ),
      methods,
      form,
      globalProps,
      globalConfig,
      layout,
      mapping,
      validateTrigger,
      t,
      engine,
      FieldItem: parts.FieldItem,
      ListItem: parts.ListItem,
    }),
    [parts, locale, widgets, methods, form, globalProps, globalConfig, layout, mapping, validateTrigger, t, engine],
  );

  // The library draws each control anew when it gets other records than before.
  const provided = useMemo(() => {
    const texts = locale === 'zh-CN' ? zhCN : enUS;
    return {
      ...configProvider,
      ...(theme && { theme }),
      locale: { ...texts, ...configProvider?.locale },
      form: {
        ...configProvider?.form,
        validateMessages: { ...texts.Form?.defaultValidateMessages, ...validateMessages },
      },
    };
  }, [locale, configProvider, theme, validateMessages]);
  const fields = useMemo(() => <LockAround value={lockIn(drawn)}>{renderCore({ schema: drawn })}</LockAround>, [drawn]);
  return (
    <ConfigProvider {...provided}>
      <RenderContextHolder value={context}>
        <Form
          name={name}
          {...libraryProps}
          form={library}
          className={`fr-form ${className}`}
          layout={LAYOUTS[layout.displayType] ?? 'horizontal'}
          labelWrap
          component="div"
          initialValues={initialValues}
        >
          {toolbar && <PrintToolbar form={form} toolbar={toolbar} />}
          <div className="fr-fields" key={drawing}>
            {fields}
          </div>
          <EmptyForReader />
          {footer}
          {operateExtra}
        </Form>
      </RenderContextHolder>
    </ConfigProvider>
  );
}
