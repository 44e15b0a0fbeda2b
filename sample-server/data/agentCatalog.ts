/** What the company's agents work with: models, skills, tools, knowledge, colleagues. */

export const models = [
  {
    id: 'provider-1',
    name: '集团模型中心',
    provider_type: 'openai_compatible',
    base_url: 'https://models.yunling.example/v1',
    is_active: true,
    models: [
      {
        id: 'model-1',
        model_name: 'yl-chat-plus',
        display_name: '云岭对话 增强版',
        model_type: 'chat',
        is_default: true,
        supports_vision: true,
        context_size: 128000,
      },
      {
        id: 'model-2',
        model_name: 'yl-chat-fast',
        display_name: '云岭对话 快速版',
        model_type: 'chat',
        is_default: false,
        supports_vision: false,
        context_size: 32000,
      },
    ],
  },
  {
    id: 'provider-2',
    name: '本地推理集群',
    provider_type: 'openai_compatible',
    base_url: 'http://gpu.yunling.example/v1',
    is_active: true,
    models: [
      {
        id: 'model-3',
        model_name: 'yl-code',
        display_name: '云岭代码',
        model_type: 'chat',
        is_default: false,
        supports_vision: false,
        context_size: 64000,
      },
    ],
  },
];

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

export const digitalEmployees = [
  {
    id: 'de-1',
    name: '销售数据助理',
    nickname: '小岭',
    employee_no: 'AI-001',
    avatar: '',
    position: '销售运营',
    display_category: '经营分析',
    capability_tags: ['销售汇总', '客户跟进', '周报'],
    description: '每天汇总各大区的订单和回款，回答销售数据问题。',
    default_llm_model: 'model-1',
    welcome_text: '您好，我是小岭，想看哪个大区的数据？',
    suggested_questions: ['本月各大区销售额排名', '哪些客户超过 30 天没有下单？'],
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
].map(({ category, ...skill }) => ({
  ...skill,
  scope: '',
  tool_policy: 'additive',
  allowed_tools: [],
  is_active: true,
  user_active: true,
  org_active: true,
  connector_requirements: [],
  metadata: { category },
  icon: '',
  source_ns: 'org',
  skill_md: `# ${skill.display_name}\n\n${skill.description}\n`,
}));

const tool = (name: string, display_name: string, namespace = '', namespace_display_name = '') => ({
  name,
  display_name,
  namespace,
  namespace_display_name,
  tier: 'core',
});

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

export const promptTemplates = [
  {
    id: 'pt-1',
    title: '周报',
    content: '请根据{{部门}}本周的数据写一份周报，重点说明{{关注点}}。',
    skill_id: 'skill-1',
    skill_name: '周报生成',
    english: {
      title: 'Weekly report',
      content: 'Write a weekly report about {{department}} and its {{topic}}.',
    },
  },
  {
    id: 'pt-2',
    title: '销售分析',
    content: '分析{{大区}}最近{{几个月}}个月的销售额变化，并说明原因。',
    skill_id: 'skill-2',
    skill_name: '销售汇总',
    english: {
      title: 'Sales analysis',
      content: 'Say why the sales of {{region}} have changed since {{month}}.',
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
].map((template) => ({ ...template, related_datasheets: [], is_pinned: false }));

export const knowledgeFolders = [
  { id: 'kf-1', name: '公司制度', scope: 'org', parent: null },
  { id: 'kf-2', name: '产品资料', scope: 'org', parent: null },
];

const knowledgeBase = (id: string, name: string, folder: string | null, documents: string[], scope = 'org') => ({
  id,
  name,
  folder,
  scope,
  documents,
  icon: 'book',
  color: '#1677ff',
  enabled: true,
  vision_enabled: false,
  vision_strategy: 'off',
  vision_model: null,
  chunk_size: 800,
  chunk_overlap: 80,
});

export const knowledgeBases = [
  knowledgeBase('kb-1', '财务制度', 'kf-1', ['差旅费管理制度.pdf', '客户信用管理办法.pdf', '预算管理办法.docx']),
  knowledgeBase('kb-2', '人事制度', 'kf-1', ['员工手册.pdf', '考勤管理规定.docx']),
  knowledgeBase('kb-3', '工业泵产品手册', 'kf-2', ['YL-300 使用说明书.pdf', 'YL-300 保养手册.pdf']),
  knowledgeBase('kb-4', '销售制度', null, ['销售制度.pdf']),
  knowledgeBase('kb-5', '我的笔记', null, ['会议记录.md'], 'user'),
];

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
];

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

export const memories = [
  { id: 'memory-1', content: '汇总销售数据时金额用万元，保留整数。', category: 'preference' },
  { id: 'memory-2', content: '周报发给王芳，抄送经营管理部。', category: 'fact' },
];

export const channels = [
  {
    id: 'channel-1',
    name: '销售群机器人',
    channel: 'wecom_aibot',
    agent: 'agent-2',
    llm_model: 'model-2',
    connection_id: 'connector-1',
    identity_mode: 'service_user',
    service_user: 102,
    platform_config: { welcome_text: '想看哪个大区的数据？' },
    tool_policy: {},
    enabled: true,
    connection_state: 'connected',
    last_error_summary: '',
    secret_configured: true,
    managed_by_digital_employee: false,
  },
];

export const automationSeeds = [
  {
    name: '每日库存检查',
    prompt: '检查低于安全库存的型号并提醒采购。',
    schedule_type: 'cron',
    cron_expr: '0 8 * * *',
    /** Of the last run. */
    conversation: '低于安全库存的型号',
    runs: ['success', 'success', 'failed', 'success', 'success', 'success', 'success'],
  },
  {
    name: '周一销售周报',
    prompt: '汇总上周各大区销售额，写成一页周报。',
    schedule_type: 'cron',
    cron_expr: '0 9 * * 1',
    runs: ['success', 'success', 'success'],
  },
  {
    name: '应收逾期提醒',
    prompt: '列出逾期超过 30 天的应收款。',
    schedule_type: 'interval',
    interval_minutes: 720,
    runs: ['success', 'running'],
  },
];
