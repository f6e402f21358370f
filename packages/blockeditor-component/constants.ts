/** The variable types, as stored in projects. Numbers and texts share the first one. */
export const SCALAR_VARIABLE_TYPE = '';
export const BOOL_VARIABLE_TYPE = 'boolean';
export const LIST_VARIABLE_TYPE = 'list';
export const ARRAY2D_VARIABLE_TYPE = 'array2d';
export const BROADCAST_MESSAGE_VARIABLE_TYPE = 'broadcast';

/** The `custom` values of the palette's generated sections. */
export const VARIABLE_TYPED_CATEGORY_NAME = 'VARIABLE_TYPED';
export const PROCEDURE_CATEGORY_NAME = 'PROCEDURE';

const categoryNames = [
  'act',
  'actions',
  'ai_vision',
  'arm',
  'console',
  'control',
  'controller',
  'data',
  'dataLists',
  'drivetrain',
  'event',
  'inertial',
  'leds',
  'looks',
  'message',
  'mixed',
  'motion',
  'movement',
  'operators',
  'screen',
  'sensing',
  'sound',
  'vision',
] as const;

/** What a descriptor may give as the block's category. */
export const Categories = Object.fromEntries(categoryNames.map((name) => [name, name])) as {
  [Name in (typeof categoryNames)[number]]: Name;
};
