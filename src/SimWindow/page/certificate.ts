/** Certificates for the finished runs of two playgrounds. Without the certificate site's address nothing is sent. */
import type { ScoreMessage } from '@pelmora/playground-engine';
import { settings } from '../../settings';
import { GlobalSimEventSystem as bus } from './bus';
import { postJson } from './SkillsScoreServer';

/** The figures that are reported: their names in the analytics, and in the score's metadata. */
const playgrounds: Record<string, { id: string; title: string; figures: Record<string, string> }> = {
  Dustrun: { id: 'dustrun', title: 'Dustrun', figures: { days: 'daysAlive', xp: 'xp' } },
  KeepsmashPlus: {
    id: 'keepsmash-plus',
    title: 'Keepsmash',
    figures: { weightPushed: 'weightPushed', runtime: 'runTime' },
  },
};

export async function requestCertificate(sceneName: string, score: ScoreMessage): Promise<void> {
  const playground = playgrounds[sceneName];
  const HOC_CERTIFICATE_HOST = settings.certificateHost;
  if (!playground || !HOC_CERTIFICATE_HOST) return;
  const site = `${HOC_CERTIFICATE_HOST}/${playground.id}/certificate/`;
  const uuid: unknown = (await (await postJson(site, score)).json())?.data?.uuid;
  if (typeof uuid !== 'string') throw new Error('The certificate site gave the run no id.');
  for (const [name, field] of Object.entries(playground.figures)) {
    const figure = String(score.metadata[field] ?? 0);
    const category = `Hour of Code - ${playground.title} - ${name}`;
    bus.fireEvent('WorldEvents.WorldGAEvent', 'gen cert', category, figure, figure);
  }
  bus.fireEvent('WorldEvents.WorldCertificate', `${site}?id=${encodeURIComponent(uuid)}`);
}
