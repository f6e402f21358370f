/** The command of the robot's library that a block stands for. It is found in the Python that the block writes. */
import { type ApiMember, membersOf, type RobotApi } from '@pelmora/robot-api';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { BlockEditor, type Blockly, getTargetLang, setTargetLang } from '../../BlockEditor/BlockEditorAccess';

const { Python } = BlockEditor;

/** The block's line, where it writes just one, as people would type it. A hat writes none by itself. */
function pythonOf(block: Blockly.Block): string | undefined {
  const before = getTargetLang();
  setTargetLang('python');
  try {
    Python.init(block.workspace);
    const code = Python.generatorFor(block.type)?.(block);
    // Only a program made of blocks has the variable that holds the number of digits.
    const line = (Array.isArray(code) ? code[0] : code)
      ?.replace(/ {2}# .*|, precision=\w+_precision/g, '')
      .trim();
    return line?.includes('\n') ? undefined : line;
  } finally {
    setTargetLang(before);
  }
}

/** What a line such as "motor_1.spin(FORWARD)" calls. */
function calledBy(line: string, api: RobotApi): ApiMember | undefined {
  const [, object, name] = /^(?:\w+ = )?(?:([\w.]+)\.)?(\w+)\(/.exec(line) ?? [];
  const isCalled = (member: ApiMember) => name && member.name.python === name && !member.isUnlisted;
  if (!object) return api.members.find(isCalled);
  const device = RerozIonfigManager.currentConfiguration.find(
    (each) => each.getCodeName('python') === object,
  );
  const owners = api.classes.filter((each) => membersOf(api, each, 'python').some(isCalled));
  const owner =
    owners.find(({ deviceClass, instance }) =>
      device ? deviceClass === device.deviceType.class : instance?.python === object,
    ) ?? (owners.length === 1 ? owners[0] : undefined);
  return owner && membersOf(api, owner, 'python').find(isCalled);
}

export function commandOf(block: Blockly.Block, api: RobotApi): { line: string; help: string } | undefined {
  const line = block.isHatBlock() ? undefined : pythonOf(block);
  const member = line && calledBy(line, api);
  return member ? { line, help: member.help } : undefined;
}
