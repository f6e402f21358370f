import type { BodyProps } from './bodyProps';
import { ChangeLog, Versions } from './ChangeLog';
import { compareVersionStrings } from './changeLogs';

/** Tells of a newer version and what changed since the running one. */
export default function UpdateNotification({ body }: BodyProps<'updateNotice'>) {
  const { currentVersion, newVersion, changeLogs } = body;
  const newer = changeLogs.filter(({ version }) => compareVersionStrings(version, currentVersion) > 0);
  return (
    <>
      <Versions current={currentVersion} next={newVersion} />
      {newer.length > 0 && <ChangeLog entries={newer} />}
    </>
  );
}
