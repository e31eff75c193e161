#include "waveviewer/model/cfg_object.h"

#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/wave_cfg.h"

#include <algorithm>
#include <atomic>

namespace
{

quint32 NewObjectId()
{
    static std::atomic<quint32> lastId = 0;
    return ++lastId;
}

std::unique_ptr<CfgObject> MakeObject(quint32 type)
{
    switch (type) {
    case CfgObject::Group:
        return std::make_unique<GroupCfg>();
    case CfgObject::Separator:
        return std::make_unique<SeparatorCfg>();
    default:
        return std::make_unique<WaveCfg>();
    }
}

} // namespace

CfgRow::CfgRow()
    : height(KorvanPersistentSettings::GetInstance()->getDefaultWaveHeight()),
      waveColor(KorvanPersistentSettings::GetInstance()->getDefaultWaveColor())
{
}

CfgObject::CfgObject(ObjectType type) : objectType(type), objectId(NewObjectId()) {}

CfgObject::~CfgObject() = default;

CfgObject::CfgObject(const CfgObject &other)
    : row(other.row), objectType(other.objectType), objectId(NewObjectId()), selected(other.selected),
      verticalOffset(other.verticalOffset), nameStringWidth(other.nameStringWidth)
{
    for (const std::unique_ptr<CfgObject> &child : other.children)
        addChild(child->New());
}

std::unique_ptr<CfgObject> CfgObject::New() const
{
    switch (objectType) {
    case Wave:
        return std::make_unique<WaveCfg>(static_cast<const WaveCfg &>(*this));
    case Group:
        return std::make_unique<GroupCfg>(static_cast<const GroupCfg &>(*this));
    case Separator:
        return std::make_unique<SeparatorCfg>(static_cast<const SeparatorCfg &>(*this));
    case Undefined:
        break;
    }
    return nullptr;
}

std::unique_ptr<CfgObject> CfgObject::New(const StoredRow &stored)
{
    std::unique_ptr<CfgObject> object = MakeObject(stored.type);
    object->row = stored.row;
    object->setHeight(stored.row.height); // which another version may have stored as 0
    for (const std::shared_ptr<const StoredRow> &child : stored.children)
        object->addChild(New(*child));
    return object;
}

void CfgObject::setName(const QString &value)
{
    if (value != row.name)
        nameStringWidth = 0;
    Change(row.name, value);
}

bool CfgObject::IsInside(const CfgObject *ancestor) const
{
    const CfgObject *around = parent;
    while (around && around != ancestor)
        around = around->parent;
    return around;
}

size_t CfgObject::IndexOf(const CfgObject *child) const
{
    return size_t(std::ranges::find(children, child, &std::unique_ptr<CfgObject>::get) - children.begin());
}

void CfgObject::Insert(size_t index, CfgObjects rows)
{
    for (const std::unique_ptr<CfgObject> &row : rows)
        row->parent = this;
    children.insert(children.begin() + std::ptrdiff_t(std::min(index, children.size())),
                    std::make_move_iterator(rows.begin()), std::make_move_iterator(rows.end()));
    Changed();
}

void CfgObject::addChild(std::unique_ptr<CfgObject> row)
{
    row->parent = this;
    children.push_back(std::move(row));
    Changed();
}

CfgObjects CfgObject::TakeChildren(const std::function<bool(const CfgObject *)> &pick)
{
    CfgObjects taken;
    for (std::unique_ptr<CfgObject> &child : children) {
        if (pick && !pick(child.get()))
            continue;
        child->parent = nullptr;
        taken.push_back(std::move(child));
    }
    std::erase(children, nullptr);
    Changed();
    return taken;
}

std::shared_ptr<const StoredRow> CfgObject::Stored() const
{
    const std::lock_guard lock(storing);
    return Store();
}

std::shared_ptr<const StoredRow> CfgObject::Store() const
{
    if (!stored) {
        auto now = std::make_shared<StoredRow>(StoredRow{objectType, row, {}});
        now->children.reserve(qsizetype(children.size()));
        for (const std::unique_ptr<CfgObject> &child : children)
            now->children.append(child->Store());
        stored = std::move(now);
    }
    return stored;
}

void CfgObject::Changed()
{
    const std::lock_guard lock(storing);
    for (CfgObject *object = this; object && object->stored; object = object->parent)
        object->stored.reset();
}
