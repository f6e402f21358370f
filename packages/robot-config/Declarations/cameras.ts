/** Declarations of the two cameras. Settings that are no JSON fail the generation with the parser's error. */
import { colorsOfCode, parseAIVisionSettings } from '../AIVisionUtility/sensorSettings';
import { log } from '../log';
import { asNumber, generateVisionHeaders, readVisionConfig, withUsableNames } from '../Vision/visionConfig';
import { endLine, type Generator, smartPort } from './generators';

export const VisionGenerator: Generator = ({ name, ports, settings, lang }) => {
  log.info('Get Vision Sensor Constructor here');
  const config = readVisionConfig(settings.config);
  // A device without a port is written with port 0.
  const text = generateVisionHeaders({ name, id: name, config, port: ports[0] ?? 0 }, true, false, lang);
  log.debug(text);
  return endLine(text);
};

/**
 * Colours are declared before codes and codes before the sensor, because the later constructors
 * name the earlier variables. `colorsOfCode` gets the same list from which the colours are
 * declared, so the names inside a code match them.
 */
export const AIVisionGenerator: Generator = (data) => {
  const { tags, AIObjects, ...taught } = parseAIVisionSettings(data.settings.config);
  // The settings may come from anybody's file: only names and numbers get into the program.
  const colors = withUsableNames(taught.colors);
  const codes = withUsableNames(taught.codes, colors);
  const isPython = data.lang === 'python';
  // The device's name goes in front, so two cameras may both have a `RED`: `AIVision3__RED` and
  // `AIVision4__RED`.
  const named = ({ name }: { name: string }) => `${data.name}__${name}`;
  // With the name `AIVision3` and the single argument `PORT3`, the sensor becomes `aivision
  // AIVision3(PORT3);` in C++ and `AIVision3 = AiVision(PORT3)` in Python.
  const line = (cpp: string, python: string, name: string, args: unknown[]) =>
    isPython ? `${name} = ${python}(${args.join(', ')})\n` : `${cpp} ${name}(${args.join(', ')});\n`;
  const detected = [...(tags ? ['ALL_TAGS'] : []), ...(AIObjects ? ['ALL_AIOBJS'] : [])];
  return [
    ...colors.map((color) => {
      const { id, red, green, blue, hueRange, saturationRange } = color;
      // The constructor takes these by position, so their order must stay.
      const args = [id, red, green, blue, hueRange, saturationRange].map(asNumber);
      return line('aivision::colordesc', 'Colordesc', named(color), args);
    }),
    ...codes.map((code) =>
      line('aivision::codedesc', 'Codedesc', named(code), [
        asNumber(code.id),
        ...colorsOfCode(code, colors).map(named),
      ]),
    ),
    line('aivision', 'AiVision', data.name, [
      smartPort(data),
      ...[...colors, ...codes].map(named),
      ...detected.map((constant) => (isPython ? `AiVision.${constant}` : `aivision::${constant}`)),
    ]),
  ].join('');
};
