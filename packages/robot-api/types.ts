/**
 * The interface of a robot's own library, as data. Reserved words, completion, the command toolbox, command help, and the
 * headers and modules that judge generated programs are all made from it.
 */

export type ApiLanguage = 'cpp' | 'python';

/** How a thing is written in each language. It does not exist in a language that is left out. */
export type Spelling = Partial<Record<ApiLanguage, string>>;

/**
 * A plain type (number, count, boolean, text, callback, any, void), any spelling of a class or enumeration, or the `kind` of
 * one. "[]" at the end makes it a list of those. A "number" may have a fraction, a "count" has none. A "callback" is a
 * function without arguments.
 */
export type TypeName = string;

export interface ApiParameter {
  /** In Python also the keyword. */
  name: string;
  /** It takes a value of any of these. */
  types: TypeName[];
  isOptional: boolean;
  /** Any number of values. Python parameters after it are given by keyword only. */
  isRest: boolean;
  /** What a number counts, such as "percent". Nothing where another parameter says that, or where it is plain. */
  unit?: string;
  /** What a command from the toolbox holds in this place, or what counts when it is left out. */
  example?: string;
}

/** Where the command toolbox offers something. A member takes from its class what it does not say itself. */
export interface Placement {
  category?: string;
  subCategory?: string;
}

interface Described extends Placement {
  name: Spelling;
  /** One sentence. */
  help: string;
}

interface DescribedMember extends Described {
  /** It works, because generated or copied programs use it, but people are offered another way: no list has it. */
  isUnlisted?: boolean;
  /** Every program's own header defines it: the library does not know it. */
  isInHeader?: boolean;
}

export interface ApiFunction extends DescribedMember {
  kind: 'function';
  parameters: ApiParameter[];
  returns: TypeName;
  isStatic?: boolean;
}

/** A member that is read without a call. A static one, or one that stands alone, is a constant. */
export interface ApiField extends DescribedMember {
  kind: 'field';
  type: TypeName;
  isStatic?: boolean;
}

export type ApiMember = ApiFunction | ApiField;

/** As a function's name: the object itself is called. */
export const CALL = '()';

export interface ApiClass extends Described {
  /** A name such as "vision::object" puts the class inside another. */
  name: Spelling;
  /** The class whose members it has too. */
  base?: TypeName;
  /** Each way to make one. A class without any is made without arguments. */
  constructors: ApiParameter[][];
  members: ApiMember[];
  /** The class of the configured devices that are objects of it. */
  deviceClass?: string;
  /** The object that examples call, such as "Brain.Screen". */
  instance?: Spelling;
}

export interface ApiEnumValue {
  /** After the enumeration's name. */
  name: Spelling;
  /** A constant for it that stands alone, or lies in a class. */
  bare?: Spelling;
}

export interface ApiEnum extends Described {
  /** Names it in this table where programs have no name for it, but only for its values. One value can be of several kinds. */
  kind?: TypeName;
  /** Without any, the program itself gives them as texts, such as the names of its pictures. */
  values: ApiEnumValue[];
}

export interface RobotApi {
  /** The Python modules that hold it; the first names the C++ header and namespace too. */
  modules: string[];
  enums: ApiEnum[];
  classes: ApiClass[];
  /** Functions and constants that stand alone. */
  members: ApiMember[];
}
