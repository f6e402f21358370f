/*
 * Draws the playgrounds from `offeredScenes` as tiles under headings and lets a person choose one.
 * `groupOf` gives each scene one heading, and the list draws the scenes of a heading together. A
 * tile works out for itself whether the open project can use its scene: an obstacle disables it,
 * while a mere warning leaves it open to a press. Pressing hands the scene's name to
 * `choosePlayground`, and the same name finds the texts and the picture.
 */
import { appVersionString } from '../../appVersionInfo';
import { SCENEPORTALCONTROL } from '../../controls/scenes';
import { tallyrunPlaygrounds } from '../../controls/simulator';
import { blocksOnly } from '../../FileSys/DefaultProjects';
import { i18n } from '../../i18n';
import { choosePlayground, offeredScenes } from '../../Playgrounds/currentPlayground';
import type { SceneSummary } from '../../Playgrounds/LumoraPlaygroundData';
import { OSisiOS } from '../../platformInfo';
import { simWindowController } from '../../SimWindow/SimWindowController';
import { classes } from '../../widget/ButtonBase';
import '../playground/playground.css';
import type { TextKey } from '../../textKeys';

/** These ask more of a tablet than some can give. They can still be chosen. */
const LIMITED_SUPPORT_PLAYGROUNDS = ['Dustrun'];
/**
 * The picture addresses carry the version of the app, so that a new version does not get old
 * pictures from the browser's cache.
 */
const CACHE_BUSTER_STR = `?v=${appVersionString()}`;

const NotSupportedOverlay = ({ message1, message2 }: { message1: string; message2?: string }) => (
  <span className="not-supported-overlay-container">
    <span className="message">
      {message1}
      {message2 && <br />}
      {message2}
    </span>
  </span>
);

/** The scenes stand under the first of these robots that fits. */
const groups: [titleKey: TextKey, has: (scene: SceneSummary) => boolean][] = [
  ['playgrounds.young', ({ robot }) => blocksOnly.includes(robot)],
  ['playgrounds.minster', ({ robot }) => robot.startsWith('minster')],
  ['playgrounds.halvard', ({ name }) => tallyrunPlaygrounds.includes(name)],
];
/**
 * The order of `groups` decides: a scene whose robot is in `blocksOnly` stands under
 * `playgrounds.young`, even if its name is in `tallyrunPlaygrounds` too. What fits none goes under
 * `playgrounds.lumora`.
 */
const groupOf = (scene: SceneSummary) => groups.find(([, has]) => has(scene))?.[0] ?? 'playgrounds.lumora';

function PlaygroundTile({ name, robot, comingSoon }: SceneSummary) {
  // Robots in `blocksOnly` are refused to text projects only; in other modes their tiles stay
  // open.
  const needsBlocks = SCENEPORTALCONTROL.getProjectMode() === 'Text' && blocksOnly.includes(robot);
  const obstacle = comingSoon ? 'playgrounds.comingSoon' : needsBlocks ? 'playgrounds.blocksOnly' : undefined;
  // An obstacle hides the milder warning, so a tile tells one thing at most. Without either this
  // is `false` or `undefined`, which the label and the overlay both leave out.
  const warning =
    obstacle ?? (OSisiOS && LIMITED_SUPPORT_PLAYGROUNDS.includes(name) && 'playgrounds.limited');
  const [title, about] = [i18n.t(`playground.${name}`), i18n.t(`playground.${name}.about`)];
  const isCurrent = name === simWindowController.getSceneName();
  return (
    <li>
      <button
        type="button"
        className={classes('scene_tile', isCurrent && 'selected', obstacle && 'disabled')}
        // Voices would run the name into the sentence after it.
        aria-label={[title, about, warning && i18n.t(warning)].filter(Boolean).join(', ')}
        aria-current={isCurrent || undefined}
        disabled={obstacle !== undefined}
        onClick={() => void choosePlayground(name)}
      >
        <img src={`static/img/playgrounds/${name}.webp${CACHE_BUSTER_STR}`} alt="" draggable={false} />
        <strong>{title}</strong>
        <span>{about}</span>
        {warning && <NotSupportedOverlay message1={i18n.t(warning)} />}
      </button>
    </li>
  );
}

/** The playgrounds, by their robots. */
export default function RobotPlaygroundListScene() {
  // The headings come in the order in which their first scenes stand here, since a `Set` keeps the
  // order of insertion. A group without scenes gets no heading.
  const playgroundList = offeredScenes();
  return (
    <div className="playground_list">
      {[...new Set(playgroundList.map(groupOf))].flatMap((group) => [
        <h2 key={`${group} title`}>{i18n.t(group)}</h2>,
        <ul key={group} className="scene_tiles">
          {playgroundList
            .filter((scene) => groupOf(scene) === group)
            .map((scene) => (
              <PlaygroundTile key={scene.name} {...scene} />
            ))}
        </ul>,
      ])}
    </div>
  );
}
