/** The large buttons from which a new project is chosen. */
import type { ProjectChoice } from '../../controls/dialogs/bodies';
import { i18n } from '../../i18n';
import { ButtonBase, classes } from '../ButtonBase';
import type { BodyProps } from './bodyProps';
import './newProject.css';
import type { TextKey } from '../../textKeys';

/** All labels of a kind, with those picked out that the choice is for. They only inform. */
const labelColumn = (all: TextKey[]) => (supported: readonly string[]) => (
  <span className="new_project_labels">
    {all.map((key) => (
      <span
        key={key}
        className={classes(supported.includes(key) && 'is_supported')}
        aria-hidden={!supported.includes(key)}
      >
        {i18n.t(key)}
      </span>
    ))}
  </span>
);

/**
 * Fixes the full list once and gives a function that draws it for a choice. With only “2nd Gen”
 * supported, both labels appear, but “1st Gen” lacks is_supported and is hidden from screen
 * readers.
 */
const renderGenLabels = labelColumn(['1st Gen', '2nd Gen']);
const renderHWLabels = labelColumn(['Brain', 'arm']);

/**
 * Keyed by a choice's hardwareTarget; the brain's icon goes by the name “robot”.
 */
const hardwareIcons = { brain: 'robot', arm: 'arm' } as const;

/**
 * The order decides: hardware comes first where it names the choice, then blocks, with or without
 * a template. A template therefore gives “controller” only for the other kinds.
 */
function iconOf({ kind, template, hardwareTarget }: ProjectChoice, isNamedByHardware: boolean) {
  if (isNamedByHardware) return hardwareIcons[hardwareTarget];
  if (kind === 'blocks') return 'logic';
  return template ? 'controller' : 'code';
}

export default function NewProjectLanguageSelect({ body, finish }: BodyProps<'newProject'>) {
  // Where only the hardware differs, it gives the choices their names.
  const isOneKind = new Set(body.choices.map(({ kind }) => kind)).size === 1;
  // If all choices are blocks and one lists “Brain” first, its button is called that and the
  // hardware column is dropped as a repetition. With several kinds the name comes from the
  // language and the column stays.
  return (
    <div className="new_project_choices">
      {body.choices.map((choice, index) => (
        <ButtonBase
          key={`${choice.hardwareTarget} ${choice.kind} ${choice.template}`}
          icon={iconOf(choice, isOneKind && !!choice.hardware)}
          iconSizeStyle="40px"
          label={i18n.t((isOneKind && choice.hardware?.[0]) || `text.language.${choice.kind}`)}
          isDefault={index === 0}
          onClickCallback={() => finish(() => body.onChoose(choice))}
        >
          {choice.template && <small>{i18n.t(`text.template.${choice.template}`)}</small>}
          {choice.generations && renderGenLabels(choice.generations)}
          {!isOneKind && choice.hardware && renderHWLabels(choice.hardware)}
        </ButtonBase>
      ))}
    </div>
  );
}
