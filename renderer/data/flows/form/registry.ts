/*
 * Connects the control names that getFieldType gives to the React components that draw them. The
 * Record type demands an entry for each FieldName, so a new name does not compile until it has a
 * component here. Several names share one component, as the three tree names do with PartField.
 * The keys have to stay spelled as they are, since pruning and checking compare the same strings,
 * 'FileFiled' for example.
 */
import type { ComponentType } from 'react';
import { RadioField } from '../fields/choice/RadioField';
import { SelectField } from '../fields/choice/SelectField';
import { SelectType } from '../fields/choice/SelectType';
import { CheckBoxField, SwitchField } from '../fields/choice/SwitchField';
import { CodeField } from '../fields/code/CodeField';
import { JsonPathSwitchField } from '../fields/code/JsonPathSwitchField';
import { ConditionField, ConditionModalField } from '../fields/conditions/ConditionField';
import { DateField } from '../fields/dates/DateField';
import { DictField, ListField } from '../fields/dictionary/DictField';
import { ExcelField } from '../fields/files/ExcelField';
import { FileField } from '../fields/files/FileField';
import { FilterField } from '../fields/filter/FilterField';
import { FormulaField } from '../fields/formula/FormulaField';
import { InputField } from '../fields/InputField';
import { MappingField } from '../fields/mapping/MappingField';
import { DynamicField } from '../fields/objects/DynamicField';
import { FormButton } from '../fields/objects/FormButton';
import { PartField } from '../fields/objects/PartField';
import { CustomFieldList } from '../fields/rules/CustomFieldList';
import { RuleField } from '../fields/rules/RuleField';
import { TextField } from '../fields/TextField';
import { DataTableField } from '../fields/table/DataTableField';
import type { FieldName } from './factory';
import type { FieldProps } from './types';

/** `never` stands for the value that each field has for itself. */
type Field = ComponentType<FieldProps<never>>;

/** The controls of all forms that the server describes, by the names that schemas have for them. */
export const Fields: Record<FieldName, Field> = {
  InputField,
  DictField,
  TextField,
  SelectField,
  RadioField,
  DynamicField,
  ListField,
  TreeFormField: PartField,
  TreeListField: PartField,
  TreeField: PartField,
  DateField,
  MonacoEditorField: CodeField,
  CodeEditorField: CodeField,
  SelectType,
  CheckBoxField,
  ConditionField,
  WriteConfigurationField: FormButton,
  MappingField,
  OcrField: FormButton,
  ConditionModalField,
  SwitchField,
  TranslationField: FormButton,
  ExcelFiled: ExcelField,
  FileFiled: FileField,
  DataTableField,
  FormulaFiled: FormulaField,
  FilterFiled: FilterField,
  JsonPathSwitchField,
  RuleField,
  CustomFieldList,
};

/**
 * Takes any string and gives undefined for a name without a control, such as 'label'. The
 * own-property check keeps inherited names out: 'toString' would otherwise yield a function from
 * Object.prototype that is no component.
 */
export const getFieldComp = (name: string): Field | undefined =>
  Object.hasOwn(Fields, name) ? Fields[name as FieldName] : undefined;

/** These show the field's label themselves. */
export const hasOwnLabel = (name: string) => name === 'CheckBoxField';
