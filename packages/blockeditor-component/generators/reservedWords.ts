/** Words that a program may not use as names, as the generators keep them: one text with commas. */

const list = (words: string): string => words.trim().split(/\s+/).join(',');

/**
 * Globals such as Math, JSON and console stand here beside the keywords, since a program variable
 * of that name would hide the built-in object. Line breaks count as blanks, so a word may go on
 * any line.
 */
export const javaScriptWords = list(`
  break case catch class const continue debugger default delete do else enum export extends false finally for function if
  implements import in instanceof interface let new null package private protected public return static super switch this
  throw true try typeof var void while with yield await async arguments eval undefined NaN Infinity Array Boolean Date
  Error Function JSON Map Math Number Object Promise RegExp Set String Symbol isNaN isFinite parseFloat parseInt
  window document globalThis self console name length`);

/**
 * Capitals matter: None is reserved, none is not. Python lets a program assign to print, list or
 * range, and from then on the name no longer means the function, so built-ins are kept back along
 * with the keywords and module names such as math and random.
 */
export const pythonWords = list(`
  False None True and as assert async await break class continue def del elif else except finally for from global if import
  in is lambda match case nonlocal not or pass raise return try while with yield print exec abs all any bin bool bytearray
  bytes callable chr complex dict dir divmod enumerate eval filter float format frozenset getattr hasattr hash help hex id
  input int isinstance issubclass iter len list map max min next object oct open ord pow property range repr reversed round
  set setattr slice sorted staticmethod str sum super tuple type vars zip math random time sys`);

/**
 * In C++ and, or, not and xor are operators spelled as words, so none of them can name a variable.
 * The library functions from printf to round are listed because a global variable of the same name
 * can clash with their declarations.
 */
export const cppWords = list(`
  alignas alignof and and_eq asm auto bitand bitor bool break case catch char class compl const constexpr const_cast continue
  decltype default delete do double dynamic_cast else enum explicit export extern false float for friend goto if inline int
  long mutable namespace new noexcept not not_eq nullptr operator or or_eq private protected public register
  reinterpret_cast return short signed sizeof static static_assert static_cast struct switch template this thread_local
  throw true try typedef typeid typename union unsigned using virtual void volatile wchar_t while xor xor_eq main std printf
  rand srand abs floor ceil sqrt sin cos tan asin acos atan log pow round`);
