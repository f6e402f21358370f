/** The AI models that a camera can hold, and what each of them recognises. */

/** The ids that the camera reports and projects store. 0 stands for "no such sensor" and is no model. */
export const AIVisionModelValues = {
  ClassroomElements: 1,
  Pylonix: 2,
  Shovelry: 3,
  SarvikModel: 4,
  Blendora: 5,
} as const;

const modelLabels: Record<number, string> = {
  [AIVisionModelValues.ClassroomElements]: 'Classroom Objects',
  [AIVisionModelValues.Pylonix]: 'Rendal Pylonix',
  [AIVisionModelValues.Shovelry]: 'Rendal Shovelry',
  [AIVisionModelValues.SarvikModel]: 'Sarvik Model',
  [AIVisionModelValues.Blendora]: 'Minstrel Blendora',
};

/** A key of the texts. */
export const modelToLabel = (id: number | null): string => modelLabels[id ?? 0] ?? 'Unknown Model';

/** The label is a key of the block texts; blocks store the Python name. */
export type GameElement = readonly [label: string, python: string, cpp: string];

export interface AIModel {
  /** The class whose constants name the elements in Python. */
  pythonClass: string;
  /** In the order of their ids, from 0. */
  elements: readonly GameElement[];
}

const element = (words: string): GameElement => [
  `element ${words}`,
  words.toUpperCase().replaceAll(' ', '_'),
  words.replace(/ (.)/g, (_, letter: string) => letter.toUpperCase()),
];

const model = (pythonClass: string, ...elements: string[]): AIModel => ({
  pythonClass,
  elements: elements.map(element),
});

export const aiModelElements: Readonly<Record<number, AIModel>> = {
  [AIVisionModelValues.ClassroomElements]: model(
    'ClassroomElements',
    'blue ball',
    'green ball',
    'red ball',
    'blue hoop',
    'green hoop',
    'red hoop',
    'blue cube',
    'green cube',
    'red cube',
  ),
  [AIVisionModelValues.Pylonix]: model('GameElementsPylonix', 'mobile goal', 'red ring', 'blue ring'),
  [AIVisionModelValues.Shovelry]: model('GameElementsShovelry', 'blue block', 'red block'),
  [AIVisionModelValues.Blendora]: model('GameElementsBlendora', 'beam', 'blue pin', 'red pin', 'orange pin'),
};
