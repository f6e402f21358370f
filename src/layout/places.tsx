/** Where the views of neighbouring areas stand in the window. */
import { i18n } from '../i18n';

interface PlaceProps {
  isShowing: boolean;
}

const Empty = ({ text }: { text: string }) => <p className="empty_place">{i18n.t(text)}</p>;

export const MonitorPlace = ({ isShowing }: PlaceProps) =>
  isShowing && <Empty text="Connect a robot to see its values here." />;
