/*
 * Declares the arithmetic, comparison, logic and text blocks as rows, each giving the kind of its
 * result and its arguments in the order they appear. The signs come as pictures from Common_Signs,
 * the other choices from Common_Dropdowns. Nothing is handed to defineBlocks until
 * createCommonOperatorBlocks is called.
 */
import {
  type Argument,
  anyValue,
  defineBlocks,
  dropdown,
  numberInput,
  row,
  value,
  wordsInput,
} from '../defineBlocks';
import { conversionTypes, logicOperators, mathFunctions } from './Common_Dropdowns';
import {
  selectedComparisonImage,
  selectedComparisonImageExt,
  selectedMathImage,
  signPicture,
} from './Common_Signs';

const condition = (name: string) => value(name, 'Boolean');
/**
 * Numbers and colour names count as words too, so joining or measuring them needs no conversion
 * block first.
 */
const words = (name: string) => wordsInput(name, ['Number', 'String', 'ColorName']);

/**
 * A function, because the picture depends on the theme: the suffix "_DARK" gives
 * math-division-hc.svg, any other gives math-division-default.svg. The field has no name, as there
 * is nothing to choose or store.
 */
const divisionSign: Argument = (suffix) => ({
  type: 'field_image',
  src: signPicture('math-division', suffix),
  width: 18,
  height: 18,
  alt: '÷',
});

export function createCommonOperatorBlocks(): void {
  // A row has its own textKey where the key is not "com_" followed by the type:
  // mibo_operator_random uses com_operator_random. The range block's two drop-downs leave out the
  // equals sign, which only the comparison block offers.
  const rows = [
    row.number(
      'operator_math',
      numberInput('NUM1'),
      dropdown('MATH', selectedMathImage),
      numberInput('NUM2'),
    ),
    {
      ...row.number('mibo_operator_random', numberInput('FROM'), numberInput('TO')),
      textKey: 'com_operator_random',
    },
    row.boolean(
      'operator_range',
      numberInput('NUM1'),
      dropdown('COMPARISON1', selectedComparisonImage),
      numberInput('NUM2'),
      dropdown('COMPARISON2', selectedComparisonImage),
      numberInput('NUM3'),
    ),
    row.boolean(
      'operator_comparison',
      anyValue('NUM1'),
      dropdown('COMPARISON', selectedComparisonImageExt),
      anyValue('NUM2'),
    ),
    row.number('operator_function', dropdown('OPERATOR', mathFunctions), numberInput('NUM')),
    { ...row.number('operator_function_atan2', numberInput('X'), numberInput('Y')), textKey: 'com_atan2' },
    {
      ...row.number('mibo_operator_remainder', numberInput('NUM1'), numberInput('NUM2')),
      textKey: 'com_operator_remainder',
    },
    row.number('operator_remainder_image', numberInput('NUM1'), divisionSign, numberInput('NUM2')),
    {
      ...row.number('mibo_operator_round', numberInput('NUM'), numberInput('DECIMAL')),
      textKey: 'com_operator_round',
    },
    row.boolean(
      'operator_logic',
      condition('OPERAND1'),
      dropdown('CHECK', logicOperators),
      condition('OPERAND2'),
    ),
    row.boolean('operator_not', condition('OPERAND')),
    row.text('operator_join', words('STRING1'), words('STRING2')),
    row.text('operator_find', anyValue('INDEX'), words('STRING')),
    row.number('operator_length', words('STRING')),
    row.boolean('operator_contains', words('STRING1'), words('STRING2')),
    row.numberOrText('operator_convert', anyValue('VALUE'), dropdown('TYPE', conversionTypes)),
  ];
  defineBlocks('operators', rows, 'com_');
}
