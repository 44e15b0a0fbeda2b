/** What the company's agents work with: skills, tools, knowledge, colleagues. */

export const agents = [
  {
    id: 'agent-1',
    name: 'Lumo',
    agent_mode: 'agentic',
    is_system: true,
    description: '通用助手：查数据、读文档、做看板',
  },
  { id: 'agent-2', name: '数据分析师', agent_mode: 'agentic', is_system: false, description: '汇总和解释业务数据' },
  { id: 'agent-3', name: '制度问答', agent_mode: 'rag', is_system: false, description: '依据公司制度回答问题' },
];

/**
 * These three must keep the ids `de-1` to `de-3`, because the generated employees below are
 * numbered from 4. Only the first has a goal, a persona, instructions and lists of knowledge
 * bases, skills and connectors, so readers must allow for their absence. The ids in those lists
 * point to records further down, and no type checks that they exist.
 */
const firstEmployees = [
  {
    id: 'de-1',
    name: '销售数据助理',
    nickname: '小岭',
    employee_no: 'AI-001',
    avatar: '',
    position: '销售运营',
    display_category: '经营分析',
    capability_tags: ['销售汇总', '客户跟进', '周报'],
    description: '每天汇总各大区的订单和销售额，回答销售数据问题。',
    default_llm_model: 'model-1',
    welcome_text: '您好，我是小岭，想看哪个大区的数据？',
    suggested_questions: ['本月各大区销售额排名', '上个月买得最多的 10 个客户'],
    role: '销售运营分析师',
    goal: '让各大区每天早上看到自己的进展',
    persona: '简洁、友好，先给结论',
    instructions: '金额用万元，保留整数。涉及客户名单时只回答本大区的。',
    knowledge_bases: ['kb-4'],
    skills: ['skill-1', 'skill-2'],
    connectors: ['connector-1'],
    status: 'enabled',
    owner: 101,
  },
  {
    id: 'de-2',
    name: '财务制度顾问',
    nickname: '阿算',
    employee_no: 'AI-002',
    avatar: '',
    position: '财务共享',
    display_category: '制度与流程',
    capability_tags: ['报销标准', '发票', '预算'],
    description: '依据财务制度回答报销、发票和预算问题。',
    default_llm_model: 'model-2',
    welcome_text: '报销、发票、预算，都可以问我。',
    suggested_questions: ['去上海出差的住宿标准是多少？', '发票丢失怎么办？'],
    status: 'enabled',
    owner: 106,
  },
  {
    id: 'de-3',
    name: '设备维保专员',
    nickname: '',
    employee_no: 'AI-003',
    avatar: '',
    position: '生产支持',
    display_category: '生产制造',
    capability_tags: ['保养计划', '故障排查'],
    description: '管理保养周期，帮助排查常见故障。',
    default_llm_model: null,
    welcome_text: '请告诉我设备型号和现象。',
    suggested_questions: ['YL-300 工业泵多久换一次油？'],
    status: 'disabled',
    owner: 108,
  },
];

/** Position, category and what they are good at, of those that the departments have set up since. */
const others: [position: string, category: string, tags: string, name: string][] = [
  ['招聘专员', '人力资源', '简历筛选,面试安排', '招聘助理'],
  ['薪酬专员', '人力资源', '工资条,个税', '薪酬答疑员'],
  ['培训专员', '人力资源', '课程推荐,考试', '培训向导'],
  ['考勤专员', '人力资源', '请假,加班', '考勤管家'],
  ['出纳', '财务', '付款进度', '付款查询员'],
  ['税务专员', '财务', '发票查验,申报日历', '税务提醒员'],
  ['成本会计', '财务', '成本分摊', '成本分析师'],
  ['采购专员', '供应链', '比价,到货跟踪', '采购助手'],
  ['仓库主管', '供应链', '库位,盘点', '仓储管家'],
  ['物流专员', '供应链', '运单跟踪', '物流跟单员'],
  ['质量工程师', '生产制造', '检验标准,不合格品', '质检顾问'],
  ['计划员', '生产制造', '排产,产能', '排产助理'],
  ['工艺工程师', '生产制造', '工艺卡', '工艺资料员'],
  ['安全员', '生产制造', '隐患上报,演练', '安全督导'],
  ['法务专员', '法务', '合同审阅,用印', '合同顾问'],
  ['知识产权专员', '法务', '专利检索', '专利检索员'],
  ['服务台工程师', '信息技术', '账号,网络', '服务台值班员'],
  ['数据工程师', '信息技术', '取数,口径', '数据口径管理员'],
  ['市场专员', '市场', '活动,物料', '市场活动助理'],
  ['品牌专员', '市场', '新闻稿,图片', '品牌文案'],
  ['客服代表', '客户服务', '订单查询,退换货', '售后接待员'],
  ['行政专员', '行政', '会议室,访客', '行政前台'],
];

/**
 * A row's place decides its id, number and status. Index 0 becomes `de-4` with `AI-004`, and the
 * last of the 22 rows, index 21, becomes `de-25` with `AI-025`. Every sixth row is enabled, at the
 * indexes 0, 6, 12 and 18, hence `de-4`, `de-10`, `de-16` and `de-22`. A row inserted in the
 * middle shifts all of this for those after it, so new ones belong at the end. Tags are split at
 * the plain comma, not the Chinese one.
 */
export const digitalEmployees = [
  ...firstEmployees,
  ...others.map(([position, display_category, tags, name], index) => ({
    id: `de-${index + 4}`,
    name,
    nickname: '',
    employee_no: `AI-${String(index + 4).padStart(3, '0')}`,
    avatar: '',
    position,
    display_category,
    capability_tags: tags.split(','),
    description: `协助${position}处理日常事务。`,
    default_llm_model: 'model-2',
    welcome_text: '',
    suggested_questions: [],
    role: position,
    status: index % 6 === 0 ? 'enabled' : 'disabled',
    owner: 101,
  })),
];

/**
 * The `map` below moves `category` into `metadata` and fills in defaults. The skill is spread
 * last, so its own values win: `skill-5` keeps the source `system`, `skill-6` its connector
 * requirement and `skill-7` its `is_active: false`. `is_system` has no default and is absent
 * elsewhere, not false. Only `skill-1` gets the extra metadata and an icon path.
 */
export const skills = [
  {
    id: 'skill-1',
    name: 'weekly-report',
    display_name: '周报生成',
    description: '把本周数据整理成一页周报。',
    category: '办公',
    capability_tools: ['fetch_table_data'],
  },
  {
    id: 'skill-2',
    name: 'sales-summary',
    display_name: '销售汇总',
    description: '按大区和月份汇总销售额，并说明变化原因。',
    category: '数据分析',
    capability_tools: ['fetch_table_data', 'run_script'],
  },
  {
    id: 'skill-3',
    name: 'contract-check',
    display_name: '合同检查',
    description: '对照合同范本标出风险条款。',
    category: '法务',
    capability_tools: ['read_document'],
  },
  {
    id: 'skill-4',
    name: 'inventory-alert',
    display_name: '库存预警',
    description: '找出低于安全库存的型号并给出补货建议。',
    category: '供应链',
    capability_tools: ['fetch_table_data'],
  },
  {
    id: 'skill-5',
    name: 'platform-guide',
    display_name: '平台使用指南',
    description: '回答平台本身的使用问题。随平台提供。',
    category: '平台',
    capability_tools: [],
    source_ns: 'system',
    is_system: true,
  },
  {
    id: 'skill-6',
    name: 'shipment-notice',
    display_name: '发货通知',
    description: '查询物流后把进度发给客户群。',
    category: '供应链',
    capability_tools: ['send_message_to_contact'],
    // One requirement that either of two connectors fulfils.
    connector_requirements: [{ connector_type: ['mcp_server', 'wecom'], instance_ref: 'logistics' }],
  },
  {
    id: 'skill-7',
    name: 'resume-screening',
    display_name: '简历筛选',
    description: '按岗位要求给简历打分。已由组织停用。',
    category: '人力资源',
    capability_tools: ['read_document'],
    is_active: false,
  },
].map(({ category, ...skill }) => ({
  scope: '',
  tool_policy: 'additive',
  allowed_tools: [] as string[],
  is_active: true,
  connector_requirements: [] as { connector_type: string[]; instance_ref?: string }[],
  metadata: { category, ...(skill.id === 'skill-1' && { owner_no: '0012', reviewed: true }) } as Record<
    string,
    unknown
  >,
  icon: skill.id === 'skill-1' ? 'assets/icon.svg' : '',
  source_ns: 'org',
  ...skill,
}));

/**
 * Kept as text, so that no image file is needed on disk. It is stored under `assets/icon.svg`, the
 * same path that the `icon` field of `skill-1` names; the two must change together.
 */
const icon = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 44 44"><rect width="44" height="44" rx="9" fill="#1677ff"/><path d="M13 12h18v4H13zm0 8h18v4H13zm0 8h11v4H13z" fill="#fff"/></svg>`;

/** What lies in a skill's folder beside its "SKILL.md". */
export const skillFiles: Record<string, Record<string, string>> = {
  'skill-1': {
    'assets/icon.svg': icon,
    'assets/模板.csv': '项目,本周进展,下周计划\n',
    'references/周报范例.md': '# 华东大区周报\n\n本周新签 3 单，回款 126 万元。\n',
    'references/写作要求.md': '- 一页以内\n- 先结论，后数据\n',
  },
};

/**
 * Every tool made here gets the tier `core`. A tool without a namespace gets empty strings for
 * both namespace fields, so they are present in each record.
 */
const tool = (name: string, display_name: string, namespace = '', namespace_display_name = '') => ({
  name,
  display_name,
  namespace,
  namespace_display_name,
  tier: 'core',
});

/**
 * The first argument is the name that others refer to: the skills list these names in
 * `capability_tools`, and `leaveFile` calls `Write` with just this spelling, capital letter
 * included. A display name can change without touching those references.
 */
export const tools = [
  tool('fetch_table_data', '获取数据表数据', 'data', '数据'),
  tool('datadict_search', '数据字典搜索', 'data', '数据'),
  tool('run_script', '分析计算', 'data', '数据'),
  tool('chart_generator', '图表生成', 'report', '报表'),
  tool('html_page_generator', '页面生成', 'report', '报表'),
  tool('read_document', '文档阅读', 'knowledge', '知识库'),
  tool('web_search', '网页搜索', 'web', '互联网'),
  tool('send_message_to_contact', '消息发送', 'message', '消息'),
  tool('Read', '读取文件', 'local', '本机'),
  tool('Write', '写入文件', 'local', '本机'),
  tool('Bash', '执行命令', 'local', '本机'),
];

/**
 * Double braces mark what the user fills in before sending. `skill_name` repeats the display name
 * of the skill in `skill_id`, so renaming a skill means changing it here too. Only the first two
 * templates have an `english` version, and readers must do without it for the others. In the `map`
 * below the shared fields come after the template, the reverse of the skills: an `is_pinned: true`
 * written in a row would be overwritten with false.
 */
export const promptTemplates = [
  {
    id: 'pt-1',
    title: '周报',
    content: '写一份本周的周报。部门：{{部门}}，重点：{{关注点}}。',
    skill_id: 'skill-1',
    skill_name: '周报生成',
    english: {
      title: 'Weekly report',
      content: "Write this week's report. Department: {{department}}. Main topic: {{topic}}.",
    },
  },
  {
    id: 'pt-2',
    title: '销售分析',
    content: '分析{{大区}}最近{{几个月}}个月的销售额变化。',
    skill_id: 'skill-2',
    skill_name: '销售汇总',
    english: {
      title: 'Sales analysis',
      content: 'Show how the sales of {{region}} have changed in the last {{number}} months.',
    },
  },
  {
    id: 'pt-3',
    title: '合同检查',
    content: '检查附件合同中关于{{条款}}的风险。',
    skill_id: 'skill-3',
    skill_name: '合同检查',
  },
  {
    id: 'pt-4',
    title: '补货建议',
    content: '列出{{仓库}}低于安全库存的型号，给出补货数量。',
    skill_id: 'skill-4',
    skill_name: '库存预警',
  },
].map((template) => ({
  ...template,
  usage_instruction: '填好双括号中的内容后发送。',
  related_datasheets: [],
  is_pinned: false,
}));

/**
 * A flat list that forms a tree through `parent`, with null at the top. The deepest path runs from
 * `kf-4` through `kf-3` to `kf-2`, three levels, so whoever gathers the contents of a folder has
 * to follow more than one step down.
 */
export const knowledgeFolders = [
  { id: 'kf-1', name: '公司制度', scope: 'org', parent: null },
  { id: 'kf-2', name: '产品资料', scope: 'org', parent: null },
  { id: 'kf-3', name: '工业泵', scope: 'org', parent: 'kf-2' },
  { id: 'kf-4', name: '历史版本', scope: 'org', parent: 'kf-3' },
];

/** How the pictures in a base's documents are read. */
const vision = { vision_enabled: true, vision_strategy: 'auto', vision_model: 'model-1' as string | null };

/**
 * Builds a base from its defaults, with `more` spread last so that it can replace the icon, the
 * colour and the three vision fields. `scope` is taken out first to get its default `org`. `owner`
 * has no default, so the key is missing unless it is given. Vision is off by default in all three
 * fields, which belong together: passing `vision` whole switches them at once.
 */
const knowledgeBase = (
  id: string,
  name: string,
  folder: string | null,
  documents: string[],
  {
    scope = 'org',
    ...more
  }: Partial<typeof vision> & { scope?: string; owner?: number; icon?: string; color?: string } = {},
) => ({
  id,
  name,
  folder,
  scope,
  documents,
  description: '',
  icon: 'book',
  color: '#1677ff',
  enabled: true,
  vision_enabled: false,
  vision_strategy: 'off',
  vision_model: null as string | null,
  chunk_size: 800,
  chunk_overlap: 80,
  ...more,
});

/**
 * A null folder puts a base at the top, outside every folder, as with `kb-4` and `kb-5`. `kb-5`
 * alone has the scope `user`, and alone names an owner. `kb-4` is also listed by the employee
 * `de-1`, so its id has to stay as it is.
 */
export const knowledgeBases = [
  knowledgeBase('kb-1', '财务制度', 'kf-1', ['差旅费管理制度.pdf', '客户信用管理办法.pdf', '预算管理办法.docx']),
  knowledgeBase('kb-2', '人事制度', 'kf-1', ['员工手册.pdf', '考勤管理规定.docx']),
  knowledgeBase('kb-3', '工业泵产品手册', 'kf-3', ['YL-300 使用说明书.pdf', 'YL-300 保养手册.pdf'], {
    ...vision,
    icon: 'tool',
    color: '#fa8c16',
  }),
  knowledgeBase('kb-4', '销售制度', null, ['销售制度.pdf']),
  knowledgeBase('kb-5', '我的笔记', null, ['会议记录.md'], { scope: 'user', owner: 101 }),
  knowledgeBase('kb-6', 'YL-200 说明书（旧）', 'kf-4', ['YL-200 使用说明书.pdf']),
];

/**
 * One group for each connector type, and each connector repeats the type of its group. The
 * connector ids are used again in `connectorCatalog`, in `serviceTools` and by the employee
 * `de-1`. The slug `logistics` is the value that `skill-6` gives as `instance_ref`. A new group
 * gets its entry in `connectorBackends` by itself, but its tools must be added to `connectorTools`
 * by hand.
 */
export const connectorGroups = [
  {
    name: '企业微信',
    type: 'wecom',
    category: '消息',
    icon: 'message',
    color: '#07c160',
    connectors: [{ id: 'connector-1', name: '集团企业微信', connector_type: 'wecom', is_active: true }],
  },
  {
    name: '工具服务',
    type: 'mcp_server',
    category: '扩展',
    icon: 'api',
    color: '#722ed1',
    connectors: [
      { id: 'connector-2', name: '物流查询', slug: 'logistics', connector_type: 'mcp_server', is_active: true },
    ],
  },
  {
    name: '数据表',
    type: 'datasheet',
    category: '数据',
    icon: 'table',
    color: '#1677ff',
    connectors: [{ id: 'connector-3', name: '区域销售月报', connector_type: 'datasheet', is_active: true }],
  },
  {
    name: '金蝶云星空',
    type: 'kingdee',
    category: '业务系统',
    icon: 'shop',
    color: '#2f54eb',
    connectors: [{ id: 'connector-4', name: '集团业务系统', connector_type: 'kingdee', is_active: true }],
  },
  {
    name: '飞书',
    type: 'feishu',
    category: '消息',
    icon: 'message',
    color: '#13c2c2',
    connectors: [{ id: 'connector-5', name: '项目飞书', connector_type: 'feishu', is_active: true }],
  },
];

/** Resources of the platform that can be offered to agents. */
export const connectorCatalog = [
  { connector_type: 'wecom', resource_kind: 'application', id: 11, name: '集团企业微信', connector_id: 'connector-1' },
  { connector_type: 'mcp_server', resource_kind: 'mcp', id: 7, name: '物流查询', connector_id: 'connector-2' },
  { connector_type: 'mcp_server', resource_kind: 'mcp', id: 8, name: '设备监控', connector_id: null },
  { connector_type: 'datasheet', resource_kind: 'datasheet', id: 7, name: '区域销售月报', connector_id: 'connector-3' },
  { connector_type: 'datasheet', resource_kind: 'datasheet', id: 9, name: '客户档案', connector_id: null },
  {
    connector_type: 'kingdee',
    resource_kind: 'application',
    id: 12,
    name: '集团业务系统',
    connector_id: 'connector-4',
  },
  { connector_type: 'feishu', resource_kind: 'application', id: 13, name: '项目飞书', connector_id: 'connector-5' },
].map(({ id, name, ...entry }) => ({
  ...entry,
  catalog_key: `${entry.resource_kind}:${id}`,
  resource: { id, name },
  ai_enabled: entry.connector_id !== null,
}));

/**
 * Access is `read` unless the call says otherwise, so a tool that changes something has to pass
 * `write` itself, as `send_message` does; if it is forgotten, the tool is listed as reading. The
 * type allows no third word.
 */
const action = (name: string, display_name: string, description: string, access: 'read' | 'write' = 'read') => ({
  name,
  display_name,
  description,
  access,
});

/** The tools of each connector type. Those of a tool service are known only once it runs. */
export const connectorTools: Record<string, { tools: ReturnType<typeof action>[]; dynamic: boolean }> = {
  wecom: {
    tools: [
      action('list_contacts', '查询通讯录', '按姓名或部门查找成员'),
      action('send_message', '发送消息', '把文字或文件发给成员或群', 'write'),
      action('create_schedule', '创建日程', '在成员的日历中创建日程', 'write'),
    ],
    dynamic: false,
  },
  mcp_server: { tools: [], dynamic: true },
  datasheet: { tools: [action('query_rows', '查询数据', '按条件读取数据表中的行')], dynamic: false },
  kingdee: {
    tools: [
      action('query_bills', '查询单据', '按条件读取单据'),
      action('save_bill', '保存单据', '新建或修改单据', 'write'),
    ],
    dynamic: false,
  },
  feishu: { tools: [action('query_bitable', '查询多维表格', '读取已登记的多维表格')], dynamic: false },
};

/** Of the tool services that run. */
export const serviceTools: Record<string, ReturnType<typeof action>[]> = {
  'connector-2': [
    action('query_logistics', '查询物流', '按运单号查询当前位置和预计送达时间'),
    action('subscribe_logistics', '订阅物流', '状态变化时通知', 'write'),
  ],
};

/**
 * Derived from the groups, so the two cannot differ in name, type or category. The type decides
 * the rest: `wecom` gets `app` and push, `mcp_server` gets dynamic loading and several instances,
 * and `kingdee` falls through to `token`, `static` and false for both flags. The dynamic loading
 * of `mcp_server` is also stated as `dynamic: true` in `connectorTools`; keep the two in
 * agreement.
 */
export const connectorBackends = connectorGroups.map(({ name, type, category }) => ({
  name,
  type,
  category,
  auth_kind: type === 'wecom' ? 'app' : 'token',
  app_type: type,
  tool_loading_mode: type === 'mcp_server' ? 'dynamic' : 'static',
  supports_push: type === 'wecom',
  multi_instance: type === 'mcp_server',
}));

/**
 * Both records start with `deleted_at` as null. Under strict null checks the inferred type of that
 * field is null alone, so code that wants to store a time of deletion there must first widen it.
 */
export const memories = [
  { id: 'memory-1', content: '汇总销售数据时金额用万元，保留整数。', category: 'preference', deleted_at: null },
  { id: 'memory-2', content: '周报发给王芳，抄送经营管理部。', category: 'fact', deleted_at: null },
];
