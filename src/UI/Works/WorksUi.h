// WorksUi: what the screens of businesses share. Those of an owner belong to "Моё дело" (Apps/Biz/Owner.h),
// those of a worker to "Подработка" (Apps/Jobs/Vacancies.h). What is the player's own, shift and businesses,
// Net keeps: Net/Trade/Works.h.
//
//     const auto reply = WorksUi::business.Await(ui, Works::Path(id));
//     if (!reply || !reply->work) return;
//     WorksUi::Badge(ui, *reply->work, 44);
#pragma once
#include "Net/Trade/Works.h"
#include "UI/Online/Answer.h"
#include "UI/Online/ServerAction.h"

namespace WorksUi {

using WorkPtr = std::shared_ptr<NWork>;

// What the server tells of businesses; each answer also brings the player's own affairs up to date.
class WorksAnswer : public Answer<NWorksRes> {
  public:
    using Answer::Answer;

  private:
    void Send(const std::string& path, std::function<void(ReplyPtr)> done) override {
        Works::Ask(path, std::move(done));
    }
};
extern WorksAnswer vacancies;  // all that look for workers
extern WorksAnswer business;   // one of them, or the player's own, by its path

extern ServerAction<NWorksRes> acting;          // each answer also shows the business as it is now
void Told(const Net::Reply<NWorksRes>& reply);  // the same for what was asked in another way

Ic IconOf(const std::string& key);
Color ColorOf(const std::string& color);
ObjectRef Badge(Ui& ui, const NWork& work, float size);  // its icon, or its logo
void ReviewRow(Ui& ui, const NWorkReview& review);
std::string Rating(const NWork& work);  // "4,5 · 12", "—" without reviews

void Install();

}  // namespace WorksUi
