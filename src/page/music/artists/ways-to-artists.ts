/** Leads to an artist's page from the fullscreen player and from the menu of a track. */
import { splitArtistTitle } from '../../../shared/track-name';
import { page } from '../../core/page';
import { t } from '../../core/text';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { byId } from '../../ui/markup/elements';
import { userIcon } from '../../ui/markup/icons';
import { firstArtist } from '../for-you/feed-texts';

export function startWaysToArtists(): void {
  addTrackAction('artist', {
    text: t('Zum Künstler'),
    icon: userIcon,
    run(name) {
      const { artist } = splitArtistTitle(name);
      if (artist) page.openArtistPage(firstArtist(artist));
      else page.showToast(t('Kein Künstler im Dateinamen'));
    },
  });
  const line = byId('fsArtist');
  line.addEventListener(
    'click',
    (event) => {
      const text = line.textContent?.trim();
      if (!text) return;
      event.stopPropagation();
      page.openArtistPage(firstArtist(text));
    },
    true,
  );
}
