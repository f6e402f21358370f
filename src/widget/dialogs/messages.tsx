/*
 * Draws the dialog contents that only show something: each component turns the body of its own
 * kind into markup and keeps no state. None of them calls finish or leave, so closing is up to
 * whatever surrounds them. Lists go through numbered, whose index serves as the React key; that is
 * enough because the rows hold no state of their own.
 */
import { leadsNowhere } from '../../helpers';
import { i18n } from '../../i18n';
import { OutsideLink } from '../smallButtons';
import type { BodyProps } from './bodyProps';

/** Several lines may say the same, so each is known by its place. */
const numbered = <T,>(items: T[]) => items.map((item, index) => ({ item, key: `${index}` }));

/**
 * A real list lets screen readers announce its items as such; otherwise every line is a paragraph.
 * No lines give an empty container.
 */
export const Lines = ({ body }: BodyProps<'lines'>) =>
  body.isList ? (
    <ul className="dialog_list">
      {numbered(body.lines).map(({ item, key }) => (
        <li key={key}>{item}</li>
      ))}
    </ul>
  ) : (
    <div className="dialog_lines">
      {numbered(body.lines).map(({ item, key }) => (
        <p key={key}>{item}</p>
      ))}
    </div>
  );

export const ErrorCode = ({ body }: BodyProps<'errorCode'>) => (
  <p className="dialog_note">
    <strong>{i18n.t('error code')}:</strong> {body.code}
  </p>
);

export const LinkRow = ({ body }: BodyProps<'link'>) => (
  <OutsideLink label={body.label} address={body.address} />
);

/** Which names are used twice, and what each stands for. */
export const Duplicates = ({ body }: BodyProps<'duplicates'>) => (
  <div className="dialog_records">
    {numbered(body.records).map(({ item, key }) => (
      <dl key={key}>
        <dt>{i18n.t('Name field label')}</dt>
        <dd className="dialog_record_name">{item.name}</dd>
        <dt>{i18n.t('Types found field label')}</dt>
        <dd>
          {numbered(item.sources).map((source) => (
            <div key={source.key}>{i18n.t(source.item)}</div>
          ))}
        </dd>
      </dl>
    ))}
  </div>
);

/**
 * Hidden from screen readers, as an empty box has nothing to read out.
 */
export const Loading = (_props: BodyProps<'loading'>) => (
  <div className="dialog_spinner" aria-hidden="true" />
);

/**
 * The keys stay in left-to-right order even where the page runs from right to left.
 */
export const KeyChord = ({ body }: BodyProps<'keyChord'>) => (
  <div className="dialog_chord">
    <kbd dir="ltr">{body.chord}</kbd>
    <p>{body.after}</p>
  </div>
);

/**
 * The empty alt text makes screen readers pass over the picture. The address decides whether one
 * sentence or the steps with their link follow.
 */
export const FirmwareHelp = ({ body }: BodyProps<'firmwareHelp'>) => (
  <div className="dialog_centred">
    <img src="static/img/ui_imgs/firmwareUtil.png" width={100} height={100} draggable={false} alt="" />
    {leadsNowhere(body.address) ? (
      // The cable alone helps nobody who has no steps to follow.
      <p>{i18n.t('Out of Date Firmware Kelda')}</p>
    ) : (
      <>
        <p>{i18n.t('Firmware Instruction 2')}</p>
        <p>{i18n.t('Firmware Instruction 3')}</p>
        <OutsideLink label={i18n.t('Firmware Instruction 4')} address={body.address} />
      </>
    )}
  </div>
);
